import { gzipSync } from "node:zlib";
import { createBuilder, type Rolldown } from "vite";
import type { SizeBenchmark } from "./run.ts";

const firstPage = "pages/signin/login/login-page.tsx";
/** The window's frame and the chat in it. */
const chatPages = ["pages/app/shell/work-shell.tsx", "pages/conversation/screens/home-route.tsx"];
const partsShown = 12;

let pages: Promise<readonly Built[]> | undefined;

export default [
  {
    name: "JavaScript of the first view, compressed",
    limitBytes: 250_000,
    weigh: async () => weigh((await loadedFirst()).filter(({ type }) => type === "chunk")),
  },
  {
    name: "What the chat loads after the first view, compressed",
    limitBytes: 300_000,
    mostFiles: 30,
    weigh: async () => {
      const first = new Set(await loadedFirst());
      return weigh((await loadedBy(chatPages)).filter((file) => !first.has(file)));
    },
  },
] satisfies readonly SizeBenchmark[];

type Built = Rolldown.OutputChunk | Rolldown.OutputAsset;

function weigh(files: readonly Built[]) {
  const sizes = files.map((file) => gzipSync(file.type === "chunk" ? file.code : file.source).length);
  return {
    bytes: sizes.reduce((total, size) => total + size, 0),
    files: files.length,
    parts: largestParts(files.filter((file) => file.type === "chunk")),
  };
}

/** The pages as they ship, kept in memory. */
async function buildPages(): Promise<readonly Built[]> {
  // Loading this file has left the setting of a development build behind.
  process.env["NODE_ENV"] = "production";
  const builder = await createBuilder({
    logLevel: "error",
    environments: { client: { build: { write: false } } },
  });
  return ((await builder.build(builder.environments["client"]!)) as Rolldown.RolldownOutput).output;
}

/** The document, and the page for whoever is signed out. */
function loadedFirst(): Promise<readonly Built[]> {
  return loadedBy([firstPage]);
}

/** What the document and some modules import, and what that imports in turn. */
async function loadedBy(modules: readonly string[]): Promise<readonly Built[]> {
  const built = await (pages ??= buildPages());
  const named = new Map(built.map((file) => [file.fileName, file]));
  const loaded = new Set<Built>();
  const load = (file: Built | undefined): void => {
    if (!file || loaded.has(file)) return;
    loaded.add(file);
    if (file.type === "asset") return;
    for (const name of [...file.imports, ...(file.viteMetadata?.importedCss ?? [])]) load(named.get(name));
  };
  for (const file of built) if (file.type === "chunk" && file.isEntry) load(file);
  for (const module of modules) {
    const chunk = built.find(
      (file) => file.type === "chunk" && file.moduleIds.some((id) => id.endsWith(module)),
    );
    if (!chunk) throw new Error(`No chunk holds ${module}.`);
    load(chunk);
  }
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
