import { WordedError } from "~/pages/api/errors.ts";
import {
  findZipList,
  longestZipEnd,
  readZipList,
  unpackZipped,
  type ZipRecord,
} from "~/pages/repositories/zip-records.ts";
import { checksum } from "./checksum.ts";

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
  const counted = countedFiles(listedFiles(bytes));
  const top = commonFolder(counted.map(({ name }) => name));
  const files: PlacedFile[] = [];
  for (const one of counted) {
    const segments = one.name.split("/").slice(top === undefined ? 0 : 1);
    files.push({
      file: new File(await unpack(one, bytes), segments.at(-1)!),
      folder: segments
        .slice(0, -1)
        .map((segment) => `/${segment}`)
        .join(""),
    });
  }
  return { name: top ?? file.name.replace(archivePattern, ""), files };
}

function listedFiles(bytes: Uint8Array): readonly ZipRecord[] {
  try {
    const { count, offset, length, isLong } = findZipList(bytes.subarray(-longestZipEnd));
    if (isLong) throw new WordedError(tooBig);
    return readZipList(bytes.subarray(offset, offset + length), count);
  } catch (cause) {
    throw cause instanceof WordedError ? cause : new WordedError(unreadable, { cause });
  }
}

/** The files that count, unless they promise to be too much. */
function countedFiles(listed: readonly ZipRecord[]): readonly ZipRecord[] {
  const counted = new Map<string, ZipRecord>();
  let size = 0;
  for (const one of listed) {
    const segments = one.name.split("/");
    if (segments[0] === "__MACOSX" || segments.some((segment) => !segment.trim())) continue;
    if (segments.includes("..") || one.name.includes("\\"))
      throw new WordedError("That zip holds a file outside its own folder.");
    // Where people open the files, the case of a letter makes no other path.
    const key = one.name.toLowerCase();
    if (counted.has(key)) continue;
    counted.set(key, one);
    size += one.size;
    if (counted.size > skillImportFileLimit + 1 || size > skillImportByteLimit) throw new WordedError(tooBig);
  }
  return [...counted.values()];
}

/** The folder that holds everything, unless the skill lies at the top itself. */
function commonFolder(paths: readonly string[]): string | undefined {
  const [top] = paths[0]?.split("/") ?? [];
  return paths.every((path) => path.startsWith(`${top}/`)) ? top : undefined;
}

/** What was packed, if it is what the archive says: as long, and with the same checksum. */
async function unpack(record: ZipRecord, bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>[]> {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  let sum = 0;
  let length = 0;
  try {
    for await (const piece of unpackZipped(record, bytes.subarray(record.offset), record.size)) {
      pieces.push(piece);
      sum = checksum(sum, piece);
      length += piece.length;
    }
  } catch (cause) {
    throw new WordedError(unreadable, { cause });
  }
  if (length !== record.size || sum !== record.checksum) throw new WordedError(unreadable);
  return pieces;
}
