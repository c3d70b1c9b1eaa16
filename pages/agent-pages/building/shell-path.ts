import { withoutSlash } from "~/pages/base/workspace-path.ts";

/** Where a path leads from a folder, below the top of the workspace; nothing when it leads out of it. */
export function resolveShellPath(base: string, path: string): string | undefined {
  const isAbsolute = /^[/$]/.test(path);
  const root = /^(?:\/workspace|\$ZUMO_WORKSPACE|\$\{ZUMO_WORKSPACE\})(?=\/|$)/.exec(path)?.[0];
  if (isAbsolute && root === undefined) return undefined;
  const segments = isAbsolute ? [] : base.split("/").filter(Boolean);
  for (const segment of path.slice(root?.length ?? 0).split("/")) {
    if (segment === "" || segment === ".") continue;
    if (segment !== "..") segments.push(segment);
    else if (segments.pop() === undefined) return undefined;
  }
  return segments.join("/");
}

interface WritingCommand {
  readonly target: string;
  /** Where the command runs. */
  readonly cwd: string;
  /** Where it goes first. */
  readonly cdFolder: string;
}

/** Whether a command writes to the page. A file that is moved into place afterwards counts as the page itself. */
export function writesPage({ target, cwd, cdFolder }: WritingCommand, pagePath: string): boolean {
  const steps = [cwd, cdFolder, target.replace(/\.(?:part|tmp|new)$/, "")].filter(Boolean);
  const end = steps.reduce<string | undefined>(
    (folder, step) => (folder === undefined ? undefined : resolveShellPath(folder, step)),
    "",
  );
  return end === withoutSlash(pagePath);
}
