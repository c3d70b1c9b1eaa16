import { digestOf } from "./digest.ts";

export type DigestAnswer = { readonly digest: string } | { readonly error: unknown };

/** Reads and hashes one slice at a time. */
export interface Digester {
  readonly digest: (slice: Blob) => Promise<string>;
  readonly close: () => void;
}

/** Works in the page itself. */
export const ownDigester: Digester = {
  digest: async (slice) => digestOf(await slice.arrayBuffer()),
  close: () => undefined,
};

/** Works beside the page's own thread, so that people can go on typing; in the page where no worker runs. */
export function startDigester(): Digester {
  if (typeof Worker === "undefined") return ownDigester;
  const worker = new Worker(new URL("./digest-worker.ts", import.meta.url), { type: "module" });
  let hasFailed = false;
  let settle: (answer?: DigestAnswer) => void = () => undefined;
  worker.addEventListener("message", ({ data }: MessageEvent<DigestAnswer>) => settle(data));
  worker.addEventListener("error", () => {
    hasFailed = true;
    settle();
  });
  const ask = (slice: Blob) =>
    new Promise<DigestAnswer | undefined>((resolve) => {
      settle = resolve;
      worker.postMessage(slice);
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
