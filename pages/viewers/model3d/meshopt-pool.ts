import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import type { MeshoptAnswer, MeshoptJob } from "./meshopt-messages.ts";

interface MeshoptPool {
  readonly decoder: typeof MeshoptDecoder;
  readonly stop: () => void;
}

interface PendingJob {
  readonly resolve: (target: Uint8Array) => void;
  readonly reject: (error: Error) => void;
}

const workerCount = 2;
const startLimitMs = 3000;

/** Workers that unpack geometry for the time of one file; none where workers can't run. */
export async function startMeshoptPool(): Promise<MeshoptPool | undefined> {
  const workers: Worker[] = [];
  const pending = new Map<number, PendingJob>();
  const stop = () => {
    for (const worker of workers.splice(0)) worker.terminate();
    for (const { reject } of pending.values()) reject(stopped());
    pending.clear();
  };
  try {
    while (workers.length < workerCount)
      workers.push(new Worker(new URL("./meshopt-worker.ts", import.meta.url), { type: "module" }));
  } catch {
    stop();
    return undefined;
  }
  if (!(await areAllReady(workers))) {
    stop();
    return undefined;
  }
  for (const worker of workers) {
    worker.addEventListener("message", ({ data }: MessageEvent<MeshoptAnswer>) => {
      if ("ready" in data) return;
      const job = pending.get(data.id);
      pending.delete(data.id);
      if ("target" in data) job?.resolve(data.target);
      else job?.reject(new Error(data.error));
    });
    // This error doesn't say which job was lost, so the whole pool stops.
    worker.addEventListener("error", stop);
  }

  let lastId = 0;
  const decodeGltfBufferAsync = (
    count: number,
    size: number,
    source: Uint8Array,
    mode: string,
    filter = "NONE",
  ) =>
    new Promise<Uint8Array>((resolve, reject) => {
      const id = ++lastId;
      const worker = workers[id % workerCount];
      if (!worker) {
        reject(stopped());
        return;
      }
      pending.set(id, { resolve, reject });
      const job: MeshoptJob = { id, count, size, source: new Uint8Array(source), mode, filter };
      worker.postMessage(job, [job.source.buffer]);
    });
  return { decoder: { ...MeshoptDecoder, decodeGltfBufferAsync }, stop };
}

function stopped(): Error {
  return new Error("meshopt worker stopped");
}

async function areAllReady(workers: readonly Worker[]): Promise<boolean> {
  const ending = new AbortController();
  const { signal } = ending;
  try {
    return await new Promise<boolean>((resolve) => {
      let waiting = workers.length;
      const fail = () => resolve(false);
      const timer = setTimeout(fail, startLimitMs);
      signal.addEventListener("abort", () => clearTimeout(timer));
      document.addEventListener(
        "securitypolicyviolation",
        ({ blockedURI }) => blockedURI.includes("meshopt-worker") && fail(),
        { signal },
      );
      for (const worker of workers) {
        worker.addEventListener("error", fail, { signal });
        worker.addEventListener(
          "message",
          () => {
            waiting -= 1;
            if (waiting === 0) resolve(true);
          },
          { signal },
        );
      }
    });
  } finally {
    ending.abort();
  }
}
