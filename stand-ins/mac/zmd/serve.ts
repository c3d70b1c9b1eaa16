import { existsSync, mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { readJson, writeJson } from "../json-file.ts";
import { macFolder, readMac } from "../state.ts";
import { type KeptFile, openDrive } from "./drive.ts";
import { reachGateway, type Volume } from "./gateway.ts";
import { toolboxAnswer } from "./toolbox.ts";

const tickMs = 300;
const connectEveryMs = 2000;
const readyMs = 1500;

/** The file by which another run of this program asks for a restart. */
export const restartRequest = "restart-requested";

interface ServeOptions {
  readonly support: string;
  /** An agent of macOS doesn't end as soon as it is ready for its restart: an update looks whether it still runs. */
  readonly isAgent: boolean;
}

/** Keeps this Mac connected and its drive up, and writes how that goes, until it is asked to end. */
export async function serveMac({ support, isAgent }: ServeOptions): Promise<void> {
  const drive = openDrive(support);
  const request = join(support, restartRequest);
  const refusedFile = join(support, "updates/refused.json");
  let generation = 0;
  let volumes: readonly Volume[] = [];
  let connectedAt = 0;
  let restart = "";
  let isFull = false;
  for (const folder of ["updates", "drive"]) mkdirSync(join(support, folder), { recursive: true });
  rmSync(request, { force: true });

  const connect = async (): Promise<void> => {
    const answer = await reachGateway(support);
    connectedAt = Date.now();
    if (answer === "refused") {
      generation = 0;
      if (!existsSync(refusedFile)) writeJson(refusedFile, { since: Date.now() });
    } else if (answer) {
      generation ||= 1;
      volumes = drive.makeFolders(answer);
      rmSync(refusedFile, { force: true });
    } else generation = 0;
  };

  const report = (state: string, message = ""): void => {
    const version = process.env["ZMD_VERSION"] ?? "1.0.0";
    writeJson(join(support, "updates/status.json"), {
      pid: process.pid,
      generation,
      version,
      state: restart,
    });
    writeJson(join(support, "drive/status.json"), {
      pid: process.pid,
      state,
      point: drive.point,
      message,
      pending: drive.pending().length,
      updated: Date.now(),
      quota_held: isFull,
      volumes: withKeptFiles(volumes, drive.kept()),
    });
    const { state: tools } = toolboxAnswer(support) as { readonly state: string };
    const known = readJson(`${support}-toolbox/status.json`) as { readonly state?: string } | undefined;
    if (tools !== "missing" && known?.state !== tools)
      writeJson(`${support}-toolbox/status.json`, { pid: process.pid, state: tools, message: "" });
  };

  for (;;) {
    const { isHanging, isWorking } = readMac(macFolder());
    if (isHanging) {
      await wait(tickMs);
      continue;
    }
    if (Date.now() - connectedAt > connectEveryMs) await connect();
    if (!existsSync(request)) {
      restart = "";
      const state = drive.mount();
      report(state, messageOf(state, drive.pending().length));
      if (generation > 0 && !readMac(macFolder()).isUploadHeld) isFull = (await drive.upload()) === "full";
    } else if (isWorking) {
      restart = "restart_deferred";
      report("mounted");
    } else {
      restart = "restart_ejecting";
      report("updating");
      await wait(tickMs);
      if (drive.eject()) {
        restart = "restart_ready";
        report("ejected");
        rmSync(request, { force: true });
        if (isAgent) await wait(readyMs);
        return;
      }
      rmSync(request, { force: true });
    }
    await wait(tickMs);
  }
}

function messageOf(state: string, pending: number): string {
  if (state === "blocked") return "Files in ~/Zumo keep the Zumo drive from mounting.";
  if (state !== "mounted" || pending === 0) return "";
  return `Uploading ${pending} ${pending === 1 ? "change" : "changes"}…`;
}

/** The Spaces with what the service refused of each. Files beside them belong to a volume without a name. */
function withKeptFiles(volumes: readonly Volume[], kept: readonly KeptFile[]): readonly object[] {
  const folderOf = ({ path }: KeptFile) =>
    volumes.find(({ name }) => path.startsWith(`${name}/`))?.name ?? "";
  return [...volumes, { name: "" }].map((volume) => {
    const files = kept
      .filter((file) => folderOf(file) === volume.name)
      .map((file) => ({ ...file, path: volume.name ? file.path.slice(volume.name.length + 1) : file.path }));
    return { ...volume, recovery: files.length, recovery_files: files };
  });
}
