import { digestOf } from "./digest.ts";

export interface DigestJob {
  readonly id: number;
  readonly slice: Blob;
}

export type DigestAnswer =
  | { readonly id: number; readonly digest: string }
  | { readonly id: number; readonly error: unknown };

export interface Digester {
  readonly digest: (slice: Blob) => Promise<string>;
  readonly close: () => void;
}

/** Works in the page itself. */
export const ownDigester: Digester = {
  digest: async (slice) => digestOf(await slice.arrayBuffer()),
  close: () => undefined,
};

/** Reads and hashes beside the page's own thread, so that people can go on typing; in the page where no worker runs. */
export function startDigester(): Digester {
  if (typeof Worker === "undefined") return ownDigester;
  const worker = new Worker(new URL("./digest-worker.ts", import.meta.url), { type: "module" });
  const waiting = new Map<number, (answer: DigestAnswer | undefined) => void>();
  let hasFailed = false;
  worker.addEventListener("message", ({ data }: MessageEvent<DigestAnswer>) => {
    waiting.get(data.id)?.(data);
    waiting.delete(data.id);
  });
  worker.addEventListener("error", () => {
    hasFailed = true;
    for (const settle of waiting.values()) settle(undefined);
  });
  let lastId = 0;
  const ask = (slice: Blob) =>
    new Promise<DigestAnswer | undefined>((settle) => {
      const id = ++lastId;
      waiting.set(id, settle);
      worker.postMessage({ id, slice } satisfies DigestJob);
    });
  return {
    async digest(slice) {
      const answer = hasFailed ? undefined : await ask(slice);
      if (!answer) return ownDigester.digest(slice);
      if ("error" in answer) throw answer.error;
      return answer.digest;
    },
    close: () => worker.terminate(),
  };
}
