import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { readJson, writeJson } from "../json-file.ts";
import { signal } from "../signal.ts";

const size = 412_000_000;
const steps = 20;
const stepMs = 150;

const packages = [
  { name: "python", version: "3.14.2" },
  { name: "ffmpeg", version: "8.1" },
  { name: "imagemagick", version: "7.1.2" },
  { name: "pandoc", version: "3.9" },
  { name: "poppler", version: "26.11" },
  { name: "ripgrep", version: "15.1.0" },
];

interface Progress {
  readonly pid: number;
  readonly done: number;
}

/** How far the tools are, for whoever sets this Mac up. */
export function toolboxAnswer(support: string): object {
  const progress = readJson(progressFile(support)) as Progress | undefined;
  const common = { message: "", done: progress?.done ?? 0, total: size, size, packages };
  if (!progress) return { ...common, state: "missing" };
  if (progress.done >= size) return { ...common, state: "ready" };
  return signal(progress.pid)
    ? { ...common, state: "installing", message: "Downloading" }
    : { ...common, state: "missing" };
}

/** Without a place to download from it can't install anything. */
export async function installToolbox(support: string, hosts: string): Promise<number> {
  if (!hosts) {
    console.error("no host to download the tools from");
    return 1;
  }
  for (let step = 0; step <= steps; step += 1) {
    writeJson(progressFile(support), { pid: process.pid, done: (size / steps) * step });
    await wait(stepMs);
  }
  return 0;
}

function progressFile(support: string): string {
  return join(`${support}-toolbox`, "progress.json");
}
