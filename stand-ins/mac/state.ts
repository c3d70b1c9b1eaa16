import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** What macOS itself knows besides the files: kept in one file, so that tools run as programs share it. */
type MacState = {
  /** Bundles in the app registry. */
  readonly listed: readonly { readonly path: string; readonly identifier: string }[];
  /** Extensions in the extension registry. */
  readonly extensions: readonly { readonly id: string; readonly uuid: string; readonly path: string }[];
  readonly images: readonly DiskImage[];
  /** Lines that the mount table shows besides the disk images'. */
  readonly mounts: readonly string[];
};

export type DiskImage = {
  readonly file: string;
  readonly disk: string;
  readonly point: string;
  readonly writable: boolean;
};

const empty: MacState = { listed: [], extensions: [], images: [], mounts: [] };

export function readMac(folder: string): MacState {
  try {
    return { ...empty, ...(JSON.parse(readFileSync(join(folder, "mac.json"), "utf8")) as MacState) };
  } catch {
    return empty;
  }
}

export function changeMac(folder: string, change: (state: MacState) => Partial<MacState>): void {
  const state = readMac(folder);
  mkdirSync(folder, { recursive: true });
  const next = join(folder, `mac.json.${process.pid}`);
  writeFileSync(next, JSON.stringify({ ...state, ...change(state) }));
  renameSync(next, join(folder, "mac.json"));
}
