import { gzipSync } from "node:zlib";
import { createBuilder, type Rolldown } from "vite";
import type { SizeBenchmark } from "./run.ts";

const firstPage = "pages/signin/login/login-page.tsx";
const partsShown = 12;

export default {
  name: "JavaScript of the first view, compressed",
  limitBytes: 250_000,
  weigh: async () => {
    const chunks = await buildPages();
    const loaded = loadedFirst(chunks);
    return {
      bytes: loaded.reduce((total, { code }) => total + gzipSync(code).length, 0),
      parts: largestParts(loaded),
    };
  },
} satisfies SizeBenchmark;

/** The pages as they ship, kept in memory. */
async function buildPages(): Promise<readonly Rolldown.OutputChunk[]> {
  // Loading this file has left the setting of a development build behind.
  process.env["NODE_ENV"] = "production";
  const builder = await createBuilder({
    logLevel: "error",
    environments: { client: { build: { write: false } } },
  });
  const { output } = (await builder.build(builder.environments["client"]!)) as Rolldown.RolldownOutput;
  return output.filter((file) => file.type === "chunk");
}

/** What the document and its first page import, and what that imports in turn. */
function loadedFirst(chunks: readonly Rolldown.OutputChunk[]): readonly Rolldown.OutputChunk[] {
  const loaded = new Set<Rolldown.OutputChunk>();
  const load = (chunk: Rolldown.OutputChunk | undefined) => {
    if (!chunk || loaded.has(chunk)) return;
    loaded.add(chunk);
    for (const name of chunk.imports) load(chunks.find(({ fileName }) => fileName === name));
  };
  for (const chunk of chunks) if (chunk.isEntry) load(chunk);
  const page = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(firstPage)));
  if (!page) throw new Error(`No chunk holds ${firstPage}.`);
  load(page);
  return [...loaded];
}

/** The packages and folders that weigh most, with their share of the code before it is made small. */
function largestParts(chunks: readonly Rolldown.OutputChunk[]): readonly string[] {
  const lengths = new Map<string, number>();
  let total = 0;
  for (const { modules } of chunks)
    for (const [id, { renderedLength }] of Object.entries(modules)) {
      const name = partOf(id);
      lengths.set(name, (lengths.get(name) ?? 0) + renderedLength);
      total += renderedLength;
    }
  return [...lengths]
    .toSorted(([, first], [, second]) => second - first)
    .slice(0, partsShown)
    .map(([name, length]) => `${name} ${((100 * length) / total).toFixed(0)} %`);
}

function partOf(id: string): string {
  const [, dependency] = /.*\/node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(id) ?? [];
  return dependency ?? /(?:pages|packages|src)\/[^/]+/.exec(id)?.[0] ?? "other";
}
