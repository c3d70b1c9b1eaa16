/*
 * Builds the app in memory in two modes and checks that developer-only modules are absent from the
 * production build and present in the development one.
 */
import { build, type Rolldown } from "vite";
import { expect, test } from "vitest";

// The whole app is put together, once without and once with the switch.
const timeoutMs = 300_000;

async function developerModules(mode: string): Promise<readonly string[]> {
  const built = await build({ mode, logLevel: "error", build: { write: false, minify: false } });
  // The cast picks the single-output form among the shapes build can return.
  const { output } = built as Rolldown.RolldownOutput;
  // Chunks list their modules and assets their source files, so both are searched.
  return output
    .flatMap((file) => (file.type === "chunk" ? file.moduleIds : file.originalFileNames))
    .filter((path) => /(?:^|\/)(?:pages\/dev|packages\/ui-states|packages\/samples)\//.test(path));
}

test(
  "the developer pages and what they play are in a build that turns them on, and in no other",
  async () => {
    expect(await developerModules("production")).toEqual([]);
    expect(await developerModules("development")).not.toEqual([]);
  },
  timeoutMs,
);
