import type { Zip } from "fflate";
import { WordedError } from "~/pages/api/errors.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { diskPathKey, numberedName } from "./path-names.ts";
import { type OnStart, saveTo } from "./save-file.ts";
import { inMemorySaveLimit } from "./save-target.ts";
import { type DownloadInfo, type DownloadTarget, downloadVerified } from "./verified-download.ts";

export interface ZipItem {
  /** The path in the archive; a folder's ends in "/". */
  readonly name: string;
  readonly sizeBytes: bigint;
  readonly mtime?: Date | undefined;
  /** Left out for folders. */
  readonly open?: (() => Promise<DownloadInfo>) | undefined;
}

/** Archives beyond 4 GiB need a format that not everything reads; the rest is room for the headers. */
const zipSizeLimit = 4 * 1024 ** 3 - 64 * 1024 ** 2;
export const zipItemLimit = 10_000;
/** The years that the format can name. */
const firstZipYear = 1980;
const lastZipYear = 2099;

/**
 * Saves files as one archive. What goes in is looked up once the person has chosen a place, and `onStart` runs when
 * that is known.
 */
export async function downloadZip(
  name: string,
  items: () => Promise<readonly ZipItem[]>,
  onStart?: OnStart,
): Promise<boolean> {
  return saveTo(name, async (target, cancel) => {
    const members = await items();
    const size = members.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0n);
    if (size > zipSizeLimit) throw new WordedError("This is over 4 GB. Download fewer files at a time.");
    if (target.inMemory && size > inMemorySaveLimit)
      throw new WordedError("Use Zumo Desktop to download more than 256 MB at once in this browser.");
    onStart?.(cancel);

    let failure: Error | null = null;
    let written: Promise<void> = Promise.resolve();
    const { Zip: ZipStream } = await import("fflate");
    const zip = new ZipStream((error, bytes) => {
      failure ??= error;
      if (!error) written = written.then(() => target.write(bytes));
    });
    const flush = async (): Promise<void> => {
      await written;
      if (failure) throw failure;
    };
    for (const member of members) {
      await addMember(zip, member, target, flush);
      await flush();
    }
    zip.end();
    await flush();
    const files = members.filter(({ open }) => open);
    return { name: files[0]?.name ?? "", count: files.length };
  });
}

async function addMember(
  zip: Zip,
  { name, mtime, open }: ZipItem,
  { signal }: DownloadTarget,
  flush: () => Promise<void>,
): Promise<void> {
  const { ZipPassThrough } = await import("fflate");
  const member = new ZipPassThrough(name);
  if (mtime && mtime.getFullYear() >= firstZipYear && mtime.getFullYear() <= lastZipYear)
    member.mtime = mtime;
  zip.add(member);
  if (open) {
    try {
      const write = (bytes: Uint8Array): Promise<void> => {
        member.push(bytes);
        return flush();
      };
      await downloadVerified(await open(), open, { write, ...(signal && { signal }) });
    } catch (cause) {
      throw new WordedError(`${name} could not be downloaded. Please try again.`, { cause });
    }
  }
  member.push(new Uint8Array(), true);
}

/** A path in the archive: the name itself, or the first numbered one that isn't taken yet; it is taken then. */
export function uniqueZipName(taken: Set<string>, stored: string, folder = ""): string {
  for (let number = 1; ; number++) {
    const path = folder + numberedName(zipName(stored), number);
    const key = diskPathKey(path);
    if (taken.has(key)) continue;
    taken.add(key);
    return path;
  }
}

/** Some names would lead out of the folder in which the archive is unpacked. */
function zipName(stored: string): string {
  const name = shownName(stored).replaceAll("\\", "-");
  return ["", ".", ".."].includes(name) ? "File" : name;
}
