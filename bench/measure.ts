import { join } from "node:path";
import type { Page } from "@playwright/test";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { build, type Rolldown } from "vite";
import { launch, type Launched } from "~/e2e/launch.ts";
import { buildConstants } from "~/scripts/build-constants.ts";
import { scriptText } from "~/scripts/script-text.ts";
import type { Measured } from "./run.ts";

declare global {
  /** Ports the benchmarks send through: one to another process, and one that stays in the page. */
  var benchPorts: { engine: MessagePort; own: MessagePort };
}

/** The middle of several runs, so that one slow run doesn't count. */
export async function median(runs: number, measure: () => Promise<number>): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) times.push(await measure());
  return middle(times);
}

/** The middle runs of two things that take turns: what else the machine does then slows both alike. */
export async function inTurns(
  runs: number,
  measure: () => Promise<number>,
  measureFloor: () => Promise<number>,
): Promise<Measured> {
  const [times, floors]: [number[], number[]] = [[], []];
  for (let run = 0; run < runs; run++) {
    times.push(await measure());
    floors.push(await measureFloor());
  }
  return { ms: middle(times), floorMs: middle(floors) };
}

function middle(times: readonly number[]): number {
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!;
}

/** Measures within the running app. */
export async function inApp(measure: (zumo: Launched) => Promise<Measured>): Promise<Measured> {
  const zumo = await launch();
  try {
    return await measure(zumo);
  } finally {
    await zumo.close();
  }
}

/** Gives the page another port beside the one its own code uses; `connect` decides what is at its other end. */
export async function takePorts(page: Page, connect: () => Promise<unknown>): Promise<void> {
  const taken = page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const { port1, port2 } = new MessageChannel();
        port2.addEventListener("message", ({ data }) => port2.postMessage(data));
        port2.start();
        port1.start();
        // The page's own code hears of the port first and closes it, since it didn't ask for one.
        const close = Object.getOwnPropertyDescriptor(MessagePort.prototype, "close")!;
        Object.defineProperty(MessagePort.prototype, "close", { ...close, value: () => {} });
        addEventListener("message", (event: MessageEvent<{ readonly type?: string }>) => {
          const [engine] = event.ports;
          if (event.data.type !== "zumo:engine" || !engine || "benchPorts" in globalThis) return;
          Object.defineProperty(MessagePort.prototype, "close", close);
          engine.start();
          globalThis.benchPorts = { engine, own: port1 };
          resolve();
        });
      }),
  );
  await connect();
  await taken;
}

/** Sends a message through a port and waits for the answer, again and again. Resolves to milliseconds. */
export function timeMessages(
  page: Page,
  through: "engine" | "own",
  {
    message,
    bytes = 0,
    count,
  }: { readonly message: object; readonly bytes?: number; readonly count: number },
): Promise<number> {
  return page.evaluate(
    async ([name, sent, size, times]) => {
      const port = globalThis.benchPorts[name];
      const body = new Uint8Array(size);
      const startedAt = performance.now();
      for (let id = 1; id <= times; id++)
        await new Promise<void>((resolve, reject) => {
          port.addEventListener(
            "message",
            ({ data }: MessageEvent<{ readonly type: string }>) =>
              data.type === "error" ? reject(new Error(JSON.stringify(data))) : resolve(),
            { once: true },
          );
          port.postMessage({ ...sent, id, body });
        });
      return performance.now() - startedAt;
    },
    [through, message, bytes, count] as const,
  );
}

/** A page of this folder as it would ship: without what React adds while developing. */
export async function buildPage(name: string): Promise<{ readonly script: string; readonly styles: string }> {
  // Loading this file has left the setting of a development build behind.
  process.env["NODE_ENV"] = "production";
  const built = (await build({
    configFile: false,
    logLevel: "warn",
    plugins: [scriptText(), react(), tailwindcss()],
    resolve: { tsconfigPaths: true },
    define: buildConstants({ development: false, environment: {} }),
    build: {
      write: false,
      rolldownOptions: { input: join(import.meta.dirname, name), output: { codeSplitting: false } },
    },
  })) as Rolldown.RolldownOutput;
  const { output } = built;
  return {
    script: output.map((file) => (file.type === "chunk" ? file.code : "")).join("\n"),
    styles: output
      .map((file) => (file.type === "asset" && file.fileName.endsWith(".css") ? String(file.source) : ""))
      .join("\n"),
  };
}
