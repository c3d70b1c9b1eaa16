import { join } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { build, type Rolldown } from "vite";
import { launch, type Launched } from "~/e2e/launch.ts";
import { buildConstants } from "~/scripts/build-constants.ts";
import { scriptText } from "~/scripts/script-text.ts";
import type { Measured } from "./run.ts";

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
