import { WordedError } from "~/pages/api/errors.ts";
import { tellDownload } from "./download-listener.ts";
import { inMemorySaveLimit, openSaveTarget, type SaveTarget } from "./save-target.ts";
import { type DownloadInfo, type DownloadTarget, downloadVerified } from "./verified-download.ts";

/** Runs once the first bytes can come, and gets what ends the save. */
export type OnStart = (cancel: () => void) => void;

/** Saves one file to the disk. Gives false when the person cancels. */
export async function saveFileToDisk(
  name: string,
  open: () => Promise<DownloadInfo>,
  onStart?: OnStart,
): Promise<boolean> {
  return saveTo(name, async (target, cancel) => {
    const openChecked = async (): Promise<DownloadInfo> => {
      const info = await open();
      if (target.inMemory && info.sizeBytes > inMemorySaveLimit)
        throw new WordedError("Use Zumo Desktop to download files larger than 256 MB in this browser.");
      return info;
    };
    const first = await openChecked();
    onStart?.(cancel);
    await downloadVerified(first, openChecked, target);
    return { name, count: 1 };
  });
}

/** Lets the person choose a place, fills it, and keeps nothing when that fails. */
export async function saveTo(
  name: string,
  fill: (
    target: SaveTarget & DownloadTarget,
    cancel: () => void,
  ) => Promise<{ readonly name: string; readonly count: number }>,
): Promise<boolean> {
  const target = await openSaveTarget(name);
  if (!target) return false;
  const canceling = new AbortController();
  try {
    const saved = await fill({ ...target, signal: canceling.signal }, () => canceling.abort());
    canceling.signal.throwIfAborted();
    await target.finish();
    tellDownload(saved.name, saved.count);
  } catch (error) {
    await target.abort().catch(() => undefined);
    if (canceling.signal.aborted) return false;
    throw error;
  }
  return true;
}
