import { WordedError } from "~/pages/api/errors.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import type { DownloadTarget } from "./verified-download.ts";

/** A file that the person chose to save into, or the page's memory where no file can be chosen. */
export interface SaveTarget extends Required<Omit<DownloadTarget, "signal">> {
  readonly inMemory: boolean;
  readonly finish: () => Promise<void>;
  /** Keeps nothing of what was written. */
  readonly abort: () => Promise<void>;
}

interface PickerWindow {
  readonly showSaveFilePicker?: (options: {
    readonly suggestedName: string;
    readonly startIn: "downloads";
    readonly id: string;
  }) => Promise<FileSystemFileHandle>;
}

/** The most that a save holds in memory. */
export const inMemorySaveLimit = 256 * 1024 * 1024;
const diskProblems: Readonly<Partial<Record<string, string>>> = {
  NotFoundError: "its folder is gone. Choose another.",
  QuotaExceededError: "the disk is full.",
};
/** The browser reads the address after the press. */
const linkLifeMs = 60_000;

/** Lets the person choose where to save; gives nothing when they don't. */
export async function openSaveTarget(name: string): Promise<SaveTarget | undefined> {
  const page = window as PickerWindow;
  const suggestedName = shownName(name);
  if (!page.showSaveFilePicker) return memoryTarget(suggestedName);
  const picked = page.showSaveFilePicker({ suggestedName, startIn: "downloads", id: "download" });
  const handle = await picked.catch((error: unknown) => {
    if (error instanceof DOMException && error.name === "AbortError") return undefined;
    throw error;
  });
  return handle && fileTarget(handle);
}

async function fileTarget(handle: FileSystemFileHandle): Promise<SaveTarget> {
  const told = (cause: unknown): never => {
    const why = cause instanceof DOMException ? diskProblems[cause.name] : undefined;
    throw why ? new WordedError(`${handle.name} wasn’t saved: ${why}`, { cause }) : cause;
  };
  const file = await handle.createWritable().catch(told);
  return {
    inMemory: false,
    write: (bytes) => file.write(bytes).catch(told),
    restart: async () => {
      await file.truncate(0);
      await file.seek(0);
    },
    finish: () => file.close().catch(told),
    abort: () => file.abort(),
  };
}

function memoryTarget(name: string): SaveTarget {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  return {
    inMemory: true,
    write: (bytes) => void parts.push(bytes),
    restart: () => void parts.splice(0),
    finish: async () => {
      const link = document.createElement("a");
      link.href = URL.createObjectURL(new Blob(parts));
      link.download = name;
      link.click();
      setTimeout(() => URL.revokeObjectURL(link.href), linkLifeMs);
    },
    abort: async () => void parts.splice(0),
  };
}
