// Which names and paths of programs a crash report may hold.

const systemBinary = /^[A-Za-z0-9._+-]{1,200}$/;

export const outsidePrograms = ["zmd", "ZumoHost", "ZumoFileSystem"];

const binaryNames = [
  ...outsidePrograms,
  "Zumo",
  "Zumo Helper",
  "Zumo Helper (Renderer)",
  "Zumo Helper (GPU)",
  "Zumo Helper (Plugin)",
  "Electron Framework",
];

/** The last component of a binary's path, when it is the system's or one of ours. */
export function binaryName(path: unknown): string | undefined {
  if (typeof path !== "string") return undefined;
  const name = path.slice(path.lastIndexOf("/") + 1);
  return isSystemPath(path) && systemBinary.test(name) ? name : binaryNames.find((own) => own === name);
}

const archive = "app.asar/";
// The built parts lie in `dist`, or in `out` where an archive was packed with that layout.
const ownCode =
  /^(app:\/\/\/(out|dist)\/(main|engine|preload|pages|frame)|app:\/\/zumo)\/[A-Za-z0-9_./-]+\.[cm]?js$/;
const runtimeModule = /^node:[A-Za-z0-9_./-]+$/;

/** Where a piece of code lies: in full for the app's own, for anything else its extension only. */
export function codePath(path: unknown): string | undefined {
  if (typeof path !== "string") return undefined;
  const at = path.indexOf(archive);
  const code = at < 0 ? path : `app:///${path.slice(at + archive.length)}`;
  if (ownCode.test(code) || runtimeModule.test(code)) return code;
  const extension = /\.[A-Za-z0-9]{1,8}$/.exec(path.slice(path.lastIndexOf("/") + 1));
  return `[path]${extension?.[0] ?? ""}`;
}

/** An absolute path without empty, "." or ".." components, so that its beginning tells where it leads. */
export function isPlainPath(path: string): boolean {
  return (
    path.startsWith("/") &&
    path
      .slice(1)
      .split("/")
      .every((component) => !["", ".", ".."].includes(component))
  );
}

export function isSystemPath(path: string): boolean {
  return isPlainPath(path) && /^\/(System\/Library|System\/iOSSupport|usr\/lib)\//.test(path);
}
