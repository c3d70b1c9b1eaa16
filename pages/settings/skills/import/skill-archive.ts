import { unzip, type UnzipFileInfo } from "fflate";
import { WordedError } from "~/pages/api/errors.ts";
import { archiveChecksums, checksum } from "./archive-checksums.ts";

export interface PlacedFile {
  readonly file: File;
  /** Inside the skill's folder: empty at the top, else such as "/a/b". */
  readonly folder: string;
}

/** Besides the SKILL.md. */
export const skillImportFileLimit = 200;
export const skillImportByteLimit = 100 * 1024 * 1024;

export const archivePattern = /\.(?:zip|skill)$/i;

const unreadable = "That couldn’t be read.";
const tooBig = "That zip is too big to import as a skill.";

/** Unpacks a skill's folder, once the archive's own list of what it holds has passed every check. */
export async function readSkillArchive(
  file: File,
): Promise<{ readonly name: string; readonly files: readonly PlacedFile[] }> {
  if (file.size > skillImportByteLimit) throw new WordedError(tooBig);
  const bytes = new Uint8Array(await file.arrayBuffer());
  const listed: UnzipFileInfo[] = [];
  await extract(bytes, (entry) => {
    listed.push(entry);
    return false;
  });
  const counted = countedEntries(listed);
  let index = 0;
  // By its place in the list, as an archive may give one path several times.
  const contents = await extract(bytes, () => counted.has(index++));
  const sums = archiveChecksums(bytes);
  for (const [place, { name, originalSize }] of counted) {
    const content = contents[name];
    if (content?.length !== originalSize || checksum(content) !== sums[place])
      throw new WordedError(unreadable);
  }

  const paths = [...counted.values()].map(({ name }) => name);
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

/** The files that count, by their places in the archive's list. */
function countedEntries(entries: readonly UnzipFileInfo[]): ReadonlyMap<number, UnzipFileInfo> {
  const counted = new Map<number, UnzipFileInfo>();
  const taken = new Set<string>();
  let size = 0;
  for (const [index, entry] of entries.entries()) {
    const { name, originalSize } = entry;
    const segments = name.split("/");
    if (segments[0] === "__MACOSX" || segments.some((segment) => !segment.trim())) continue;
    if (segments.includes("..") || name.includes("\\"))
      throw new WordedError("That zip holds a file outside its own folder.");
    // Where people open the files, the case of a letter makes no other path.
    if (taken.has(name.toLowerCase())) continue;
    taken.add(name.toLowerCase());
    counted.set(index, entry);
    size += originalSize;
    if (counted.size > skillImportFileLimit + 1 || size > skillImportByteLimit) throw new WordedError(tooBig);
  }
  return counted;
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
      if (cause) reject(new WordedError(unreadable, { cause }));
      else resolve(contents);
    });
  });
}
