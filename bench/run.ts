// `npm run bench`: every other file in this folder is a benchmark and exports one as its default.
// `npm run bench -- start` runs those whose file name contains "start".
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { runnerImport } from "vite";
import buildWhenStale from "../e2e/build.ts";
import { buildConstants } from "../scripts/build-constants.ts";

/** One thing that must stay fast, and the least it could take on the same machine in the same run. */
export interface Benchmark {
  readonly name: string;
  /** What the floor is, in a few words. */
  readonly floor: string;
  /** How many times the floor it may take, where that is settled. */
  readonly most?: number;
  /** How many milliseconds more than the floor it may take, where that is settled instead. */
  readonly mostOver?: number;
  readonly measure: () => Promise<Measured>;
}

export interface Measured {
  readonly ms: number;
  readonly floorMs: number;
}

/** Something that must stay small. */
export interface SizeBenchmark {
  readonly name: string;
  readonly limitBytes: number;
  /** In how many files it may come, where that is settled. */
  readonly mostFiles?: number;
  /** Its size, and what it holds. */
  readonly weigh: () => Promise<{
    readonly bytes: number;
    readonly files: number;
    readonly parts: readonly string[];
  }>;
}

type OneOrSeveral = Benchmark | SizeBenchmark | readonly (Benchmark | SizeBenchmark)[];

buildWhenStale();
const wanted = process.argv[2] ?? "";
const shared = ["run.ts", "measure.ts", "blank-window.ts"];
const files = readdirSync(import.meta.dirname).filter(
  (file) => file.endsWith(".ts") && !shared.includes(file) && file.includes(wanted),
);
if (!files.length) {
  console.error(`No benchmark's file is named “${wanted}”.`);
  process.exitCode = 1;
}
for (const file of files) {
  // Loaded by Vite: tsx adds calls to functions that the page, where many of them run, doesn't know.
  const { module } = await runnerImport<{ readonly default: OneOrSeveral }>(join(import.meta.dirname, file), {
    configFile: false,
    resolve: { tsconfigPaths: true },
    define: buildConstants({ development: false, environment: {} }),
  });
  for (const benchmark of [module.default].flat())
    // One that fails keeps nobody from the results of the others.
    await run(benchmark).catch((error: unknown) => {
      console.error(`${benchmark.name}: failed`, error);
      process.exitCode = 1;
    });
}

async function run(benchmark: Benchmark | SizeBenchmark): Promise<void> {
  if ("weigh" in benchmark) {
    const { name, limitBytes, mostFiles = Infinity } = benchmark;
    const { bytes, files: count, parts } = await benchmark.weigh();
    const [size, limit] = [bytes, limitBytes].map((one) => (one / 1000).toFixed(0));
    const most = mostFiles < Infinity ? ` of at most ${mostFiles}` : "";
    console.log(
      `${name}: ${size} kB of at most ${limit} kB, in ${count}${most} files\n  ${parts.join("\n  ")}`,
    );
    if (bytes > limitBytes || count > mostFiles) process.exitCode = 1;
    return;
  }
  const { ms, floorMs } = await benchmark.measure();
  const { most, mostOver } = benchmark;
  const limits = [most && `at most ${most} ×`, mostOver && `at most ${mostOver} ms more`].filter(Boolean);
  console.log(
    `${benchmark.name}: ${ms.toFixed(0)} ms, ${(ms / floorMs).toFixed(1)} × the floor ` +
      `(${[`${benchmark.floor}: ${floorMs.toFixed(0)} ms`, ...limits].join("; ")})`,
  );
  if (ms > floorMs * (most ?? Infinity) || ms > floorMs + (mostOver ?? Infinity)) process.exitCode = 1;
}
