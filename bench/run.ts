// `npm run bench`: every other file in this folder is a benchmark and exports one as its default.
// `npm run bench -- start` runs those whose file name contains "start".
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { runnerImport } from "vite";

/** One thing that must stay fast, and the least it could take on the same machine in the same run. */
export interface Benchmark {
  readonly name: string;
  /** What the floor is, in a few words. */
  readonly floor: string;
  readonly measure: () => Promise<Measured>;
}

export interface Measured {
  readonly ms: number;
  readonly floorMs: number;
}

const wanted = process.argv[2] ?? "";
const files = readdirSync(import.meta.dirname).filter(
  (file) => file.endsWith(".ts") && file !== "run.ts" && file !== "measure.ts" && file.includes(wanted),
);
for (const file of files) {
  // Loaded by Vite: tsx adds calls to functions that the page, where many of them run, doesn't know.
  const { module } = await runnerImport<{ readonly default: Benchmark }>(join(import.meta.dirname, file), {
    configFile: false,
    resolve: { tsconfigPaths: true },
  });
  const benchmark = module.default;
  const { ms, floorMs } = await benchmark.measure();
  console.log(
    `${benchmark.name}: ${ms.toFixed(0)} ms, ${(ms / floorMs).toFixed(1)} × the floor ` +
      `(${benchmark.floor}: ${floorMs.toFixed(0)} ms)`,
  );
}
