import { unzip, type UnzipFileInfo } from "fflate";

export interface PlacedFile {
  readonly file: File;
  /** Inside the skill's folder: empty at the top, else such as "/a/b". */
  readonly folder: string;
}

/** Besides the SKILL.md. */
export const skillImportFileLimit = 200;
export const skillImportByteLimit = 100 * 1024 * 1024;

export const archivePattern = /\.(?:zip|skill)$/i;

const tooBig = "That zip is too big to import as a skill.";

/** Unpacks a skill's folder, once the archive's own list of what it holds has passed every check. */
export async function readSkillArchive(
  file: File,
): Promise<{ readonly name: string; readonly files: readonly PlacedFile[] }> {
  if (file.size > skillImportByteLimit) throw new Error(tooBig);
  const bytes = new Uint8Array(await file.arrayBuffer());
  const listed: UnzipFileInfo[] = [];
  await extract(bytes, (entry) => {
    listed.push(entry);
    return false;
  });
  const paths = checkedPaths(listed);
  const wanted = new Set(paths);
  const contents = await extract(bytes, ({ name }) => wanted.has(name));

  const top = commonFolder(paths);
  const files = paths.map((path) => {
    const segments = path.split("/").slice(top === undefined ? 0 : 1);
    const name = segments.at(-1)!;
    return {
      file: new File([contents[path]!], name),
      folder: segments
        .slice(0, -1)
        .map((segment) => `/${segment}`)
        .join(""),
    };
  });
  return { name: top ?? file.name.replace(archivePattern, ""), files };
}

/** The paths of the files that count, in their order. */
function checkedPaths(entries: readonly UnzipFileInfo[]): readonly string[] {
  const paths: string[] = [];
  let size = 0;
  for (const { name, originalSize } of entries) {
    const segments = name.split("/");
    if (segments[0] === "__MACOSX" || segments.some((segment) => !segment.trim())) continue;
    if (segments.includes("..") || name.includes("\\"))
      throw new Error("That zip holds a file outside its own folder.");
    paths.push(name);
    size += originalSize;
    if (paths.length > skillImportFileLimit + 1 || size > skillImportByteLimit) throw new Error(tooBig);
  }
  return paths;
}

/** The folder that holds everything, unless the skill lies at the top itself. */
function commonFolder(paths: readonly string[]): string | undefined {
  const [top] = paths[0]?.split("/") ?? [];
  return paths.every((path) => path.startsWith(`${top}/`)) ? top : undefined;
}

function extract(
  bytes: Uint8Array,
  filter: (entry: UnzipFileInfo) => boolean,
): Promise<Readonly<Record<string, Uint8Array<ArrayBuffer>>>> {
  return new Promise((resolve, reject) => {
    unzip(bytes, { filter }, (cause, contents) => {
      if (cause) reject(new Error("That couldn’t be read.", { cause }));
      else resolve(contents);
    });
  });
}
