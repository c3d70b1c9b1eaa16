import { tellDownload } from "./download-listener.ts";
import { inMemorySaveLimit, openSaveTarget, type SaveTarget } from "./save-target.ts";
import { type DownloadInfo, downloadVerified } from "./verified-download.ts";

/** Saves one file to the disk. `onStart` runs once the first bytes can come. Gives false when the person cancels. */
export async function saveFileToDisk(
  name: string,
  open: () => Promise<DownloadInfo>,
  onStart?: () => void,
): Promise<boolean> {
  return saveTo(name, async (target) => {
    const openChecked = async (): Promise<DownloadInfo> => {
      const info = await open();
      if (target.inMemory && info.sizeBytes > inMemorySaveLimit)
        throw new Error("Use Zumo Desktop to download files larger than 256 MB in this browser.");
      return info;
    };
    const first = await openChecked();
    onStart?.();
    await downloadVerified(first, openChecked, target);
    return { name, count: 1 };
  });
}

/** Lets the person choose a place, fills it, and keeps nothing when that fails. */
export async function saveTo(
  name: string,
  fill: (target: SaveTarget) => Promise<{ readonly name: string; readonly count: number }>,
): Promise<boolean> {
  const target = await openSaveTarget(name);
  if (!target) return false;
  try {
    const saved = await fill(target);
    await target.finish();
    tellDownload(saved.name, saved.count);
  } catch (error) {
    await target.abort().catch(() => undefined);
    throw error;
  }
  return true;
}
