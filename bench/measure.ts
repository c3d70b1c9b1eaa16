import { join } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { build, type Rolldown } from "vite";
import { buildConstants } from "~/scripts/build-constants.ts";
import { scriptText } from "~/scripts/script-text.ts";
import type { Measured } from "./run.ts";

/** The least that two things take, by turns: what else the machine does slows both alike, and only ever adds. */
export async function leastInTurns(
  runs: number,
  measure: () => Promise<number>,
  measureFloor: () => Promise<number>,
): Promise<Measured> {
  const [times, floors]: [number[], number[]] = [[], []];
  for (let run = 0; run < runs; run++) {
    floors.push(await measureFloor());
    times.push(await measure());
  }
  return { ms: Math.min(...times), floorMs: Math.min(...floors) };
}

export interface BuiltPage {
  readonly script: string;
  readonly styles: string;
}

/** A page of this folder as it would ship: without what React adds while developing. */
export async function buildPage(name: string): Promise<BuiltPage> {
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
