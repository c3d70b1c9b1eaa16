import { execFileSync } from "node:child_process";
import { randomUUID } from "node:crypto";
import {
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  statSync,
} from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { readJson, writeJson } from "../json-file.ts";
import { macFolder, readMac } from "../state.ts";
import { callGateway, type Volume } from "./gateway.ts";

/** A file that the service refused. It exists only on this Mac. */
export interface KeptFile {
  readonly key: string;
  readonly path: string;
  readonly length: number;
  readonly kept: number;
}

interface Ledger {
  /** When each uploaded file was last changed, by its path. */
  readonly uploaded: Readonly<Record<string, number>>;
  readonly kept: readonly KeptFile[];
  /** Each Space's folder, by its repository: several Spaces can have one name, and get another one. */
  readonly folders: Readonly<Record<string, string>>;
}

export interface Drive {
  readonly point: string;
  /** Shows the files in the Finder; gives how that went, by the daemon's words. */
  readonly mount: () => string;
  /** False while something uses the drive. */
  readonly eject: () => boolean;
  /** Gives the Spaces by the names of their folders. */
  readonly makeFolders: (volumes: readonly Volume[]) => readonly Volume[];
  /** Paths of the files that haven't uploaded. */
  readonly pending: () => readonly string[];
  /** Uploads one file, and tells whether that worked. */
  readonly upload: () => Promise<"done" | "failing" | "full">;
  readonly kept: () => readonly KeptFile[];
  readonly removeKept: (key: string) => void;
}

/** The drive: a folder among the daemon's own files, which is linked to from the home folder while mounted. */
export function openDrive(support: string): Drive {
  const files = join(support, "files");
  const ledgerFile = join(support, "ledger.json");
  const point = join(homedir(), "Zumo");
  const helper = process.env["ZMD_HELPER"]!;
  const ledger = (): Ledger => ({
    uploaded: {},
    kept: [],
    folders: {},
    ...(readJson(ledgerFile) as Partial<Ledger>),
  });
  const note = (change: Partial<Ledger>): void => writeJson(ledgerFile, { ...ledger(), ...change });

  const pending = (): readonly string[] => {
    const { uploaded, kept } = ledger();
    return filesIn(files).filter(
      (path) =>
        uploaded[path] !== statSync(join(files, path)).mtimeMs && !kept.some((one) => one.path === path),
    );
  };

  return {
    point,
    pending,
    mount() {
      const { extension } = readMac(macFolder());
      if (extension !== "on") return extension === "off" ? "needs_enable" : "extension_missing";
      const found = lstatSync(point, { throwIfNoEntry: false });
      if (found?.isSymbolicLink() && readlinkSync(point) === files) return "mounted";
      if (found?.isDirectory() && readdirSync(point).length > 0) return "blocked";
      mkdirSync(files, { recursive: true });
      execFileSync(helper, ["mount", files, point]);
      return "mounted";
    },
    eject() {
      if (readMac(macFolder()).isDriveInUse) return false;
      execFileSync(helper, ["eject", point]);
      return true;
    },
    makeFolders(volumes) {
      const folders = { ...ledger().folders };
      for (const { name, repository } of volumes) {
        folders[repository] ??= freeFolder(name, Object.values(folders));
        mkdirSync(join(files, folders[repository]), { recursive: true });
      }
      note({ folders });
      return volumes.map(({ repository }) => ({ name: folders[repository]!, repository }));
    },
    async upload() {
      const [path] = pending();
      if (path === undefined) return "done";
      const { mtimeMs, size } = statSync(join(files, path));
      const [folder, ...names] = path.split("/");
      const [repository = ""] = Object.entries(ledger().folders).find(([, name]) => name === folder) ?? [];
      const place = [repository, ...names].join("/");
      const answer = await callGateway(support, place, readFileSync(join(files, path)));
      if (answer === 507) return "full";
      const { uploaded, kept } = ledger();
      if (answer === 204) note({ uploaded: { ...uploaded, [path]: mtimeMs } });
      else if (answer === 422)
        note({ kept: [...kept, { key: randomUUID(), path, length: size, kept: Date.now() / 1000 }] });
      else return "failing";
      return "done";
    },
    kept: () => ledger().kept,
    removeKept(key) {
      const { kept } = ledger();
      const file = kept.find((one) => one.key === key);
      if (!file) return;
      rmSync(join(files, file.path), { force: true });
      note({ kept: kept.filter((one) => one !== file) });
    },
  };
}

/** The Finder shows ":" as "/", and takes names that differ only in their letters' case for one. */
function freeFolder(space: string, taken: readonly string[]): string {
  const name = space.replaceAll("/", ":");
  const isTaken = (folder: string) => taken.some((one) => one.toLowerCase() === folder.toLowerCase());
  let free = name;
  for (let number = 2; isTaken(free); number += 1) free = `${name} ${number}`;
  return free;
}

/** Paths of all files below a folder, without those that the Finder hides. */
function filesIn(root: string, folder = ""): readonly string[] {
  if (!existsSync(join(root, folder))) return [];
  return readdirSync(join(root, folder), { withFileTypes: true }).flatMap((entry) => {
    const path = join(folder, entry.name);
    if (entry.name.startsWith(".")) return [];
    return entry.isDirectory() ? filesIn(root, path) : [path];
  });
}
