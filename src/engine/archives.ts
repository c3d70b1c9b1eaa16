import { createHash, type Hash } from "node:crypto";
import { createReadStream } from "node:fs";
import { mkdir, open, readdir, rename, rm, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Clock } from "~/packages/engine/clock.ts";
import type { Release } from "~/src/shared/feed.ts";
import type { Log } from "~/src/shared/log.ts";
import { isOutOfSpace } from "~/src/shared/out-of-space.ts";
import { removeAll } from "~/src/shared/remove-all.ts";

interface ArchiveSource {
  /** Folder of the downloads, one folder per build. */
  readonly cache: string;
  readonly fetch: typeof fetch;
  readonly headers: () => Promise<Headers>;
  /** The feed is for signed-in people: it may hand a download on to another server, without their session. */
  readonly signedIn: boolean;
  readonly clock: Clock;
  readonly log: Log;
}

const stallMs = 60_000;

/** Fetches releases' archives: each is on disk whole and as the feed describes it, or not answered. */
export function archives(source: ArchiveSource): (release: Release) => Promise<string> {
  /** Archives found good since the start; they needn't be read again. */
  const good = new Set<string>();

  const isWhole = async (archive: string, { size, sha256 }: Release["zip"]): Promise<boolean> => {
    if ((await sizeOf(archive)) !== size) return false;
    if (good.has(archive) || (await digestOf(archive)).digest("hex") === sha256) return true;
    await rm(archive);
    return false;
  };

  return async (release) => {
    const { cache } = source;
    const archive = join(cache, release.build, "Zumo.zip");
    if (!(await isWhole(archive, release.zip))) {
      await removeOthers(cache, release.build);
      await mkdir(dirname(archive), { recursive: true });
      const part = `${archive}.part`;
      await download(release, part, source);
      await rename(part, archive);
    }
    good.add(archive);
    return archive;
  };
}

/** Goes on with a part of the archive, if there is one, until it is whole and right. */
async function download({ build, zip }: Release, part: string, source: ArchiveSource): Promise<void> {
  const { clock, log } = source;
  let done = await sizeOf(part);
  if (done >= zip.size) {
    await rm(part, { force: true });
    done = 0;
  }
  const stall = new AbortController();
  const guard = () => clock.after(stallMs, () => stall.abort());
  let endGuard = guard();
  try {
    const response = await request(zip.url, done, source, stall.signal);
    // A server that is down for a while costs no bytes already here; only one that can't continue them does.
    if (!response.ok && response.status !== 416) throw new Error(`the download answered ${response.status}`);
    if (done > 0 && response.status !== 206) {
      await rm(part, { force: true });
      done = 0;
    }
    if (!response.ok || !response.body) throw new Error(`the download answered ${response.status}`);

    const digest = done > 0 ? await digestOf(part) : createHash("sha256");
    const file = await open(part, "a");
    try {
      for await (const piece of response.body as AsyncIterable<Uint8Array>) {
        endGuard();
        endGuard = guard();
        const before = percentOf(done, zip.size);
        done += piece.length;
        if (done > zip.size) throw new Error("the download is larger than the feed says");
        await file.appendFile(piece);
        digest.update(piece);
        const percent = percentOf(done, zip.size);
        if (percent !== before) void log("update:downloading", { build, percent });
      }
    } finally {
      await file.close();
    }
    if (done === zip.size && digest.digest("hex") === zip.sha256) return;
    await rm(part);
    throw new Error("the download didn't match the feed");
  } catch (error) {
    // The last of the disk is for the person's own work.
    if (isOutOfSpace(error)) await rm(part, { force: true });
    throw error;
  } finally {
    endGuard();
    stall.abort();
  }
}

async function request(
  url: string,
  done: number,
  { fetch, headers: identity, signedIn }: ArchiveSource,
  signal: AbortSignal,
): Promise<Response> {
  const range: Record<string, string> = done > 0 ? { Range: `bytes=${done}-` } : {};
  const headers = await identity();
  for (const [name, value] of Object.entries(range)) headers.set(name, value);
  const response = await fetch(url, { headers, redirect: signedIn ? "manual" : "error", signal });
  const location = response.headers.get("location");
  if (!signedIn || response.status !== 302 || !location) return response;
  await response.body?.cancel();
  return fetch(new URL(location, url), { headers: range, redirect: "error", signal });
}

async function removeOthers(cache: string, build: string): Promise<void> {
  for (const name of await readdir(cache).catch(() => []))
    if (name !== build) await removeAll(join(cache, name)).catch(() => {});
}

async function digestOf(file: string): Promise<Hash> {
  const digest = createHash("sha256");
  for await (const piece of createReadStream(file)) digest.update(piece as Buffer);
  return digest;
}

async function sizeOf(file: string): Promise<number> {
  return stat(file).then(
    ({ size }) => size,
    () => 0,
  );
}

function percentOf(done: number, size: number): number {
  return Math.floor((done * 100) / size);
}
