// Refuses imports that point upwards, leave their platform, or run in a circle.
import { readdirSync, readFileSync } from "node:fs";
import { builtinModules } from "node:module";
import { dirname, join, normalize, relative } from "node:path";

const root = join(import.meta.dirname, "..");

/** The pages' folders from the ground up; a folder may import from those before it. */
const pageLayers = [
  ["platform"],
  ["api"],
  ["base"],
  ["ui"],
  [
    "files",
    "viewers",
    "agent-pages",
    "agent-work",
    "conversation",
    "this-mac",
    "settings",
    "signin",
    "site",
    "dev",
  ],
  ["app"],
];

/** What each folder outside the pages may import, besides itself. */
const allowed: Readonly<Record<string, readonly string[]>> = {
  "packages/api": [],
  "packages/engine": ["packages/api"],
  "packages/samples": ["packages/api"],
  "src/shared": ["packages"],
  "src/preload": ["src/shared", "packages"],
  "src/engine": ["src/shared", "packages"],
  "src/main": ["src/shared", "packages"],
  "stand-ins/desktop": [],
  "stand-ins/cloud": ["packages", "scripts"],
  "stand-ins/mac": ["src/shared"],
};

/** Pure constants and rules that two sides must agree on, importable from anywhere. */
const agreed = [
  "packages/engine/port-messages.ts",
  "packages/engine/retry-after.ts",
  "src/shared/page-messages.ts",
  "pages/base/shortcuts/table.ts",
  "pages/agent-pages/frame/policy.ts",
];

const nodeModules = new Set([...builtinModules, ...builtinModules.map((name) => `node:${name}`)]);

const sources = ["packages", "src", "pages", "stand-ins"].flatMap((folder) =>
  readdirSync(join(root, folder), { recursive: true, encoding: "utf8" })
    .map((file) => `${folder}/${file}`)
    .filter((file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$|\/(gen|testing)\//.test(file)),
);
const known = new Set(sources);
const graph = new Map<string, readonly string[]>();
const faults: string[] = [];

for (const file of sources) {
  const own: string[] = [];
  for (const name of importsOf(readFileSync(join(root, file), "utf8"))) {
    const target = name.startsWith("~/")
      ? name.slice(2)
      : name.startsWith(".")
        ? join(dirname(file), name)
        : "";
    if (target) {
      const path = resolveSource(normalize(target));
      own.push(path);
      if (!mayImport(file, path)) faults.push(`${file} must not import ${path}`);
    } else if (!mayUsePlatform(file, name)) faults.push(`${file} must not import ${name}`);
  }
  graph.set(file, own);
}
findCircles();

for (const fault of faults) console.error(fault);
process.exitCode = faults.length ? 1 : 0;

function importsOf(text: string): readonly string[] {
  const code = text.replace(/\/\*[\s\S]*?\*\//g, "").replace(/^\s*\/\/.*$/gm, "");
  return [...code.matchAll(/(?:\bfrom|\bimport|\bimport\()\s*"([^"]+)"/g)].map((found) => found[1]!);
}

function resolveSource(path: string): string {
  return [path, `${path}.ts`, `${path}.tsx`].find((candidate) => known.has(candidate)) ?? path;
}

function areaOf(path: string): string {
  return path.split("/").slice(0, 2).join("/");
}

function mayImport(from: string, to: string): boolean {
  const [fromArea, toArea] = [areaOf(from), areaOf(to)];
  if (fromArea === toArea || agreed.includes(to)) return true;
  if (from.startsWith("pages/")) {
    if (toArea === "packages/api") return true;
    if (fromArea === "pages/dev" && toArea === "packages/samples") return true;
    const rank = (area: string) =>
      pageLayers.findIndex((layer) => layer.includes(area.slice("pages/".length)));
    return to.startsWith("pages/") && rank(toArea) <= rank(fromArea);
  }
  return (allowed[fromArea] ?? []).some((area) => to.startsWith(`${area}/`));
}

function mayUsePlatform(from: string, name: string): boolean {
  const isNode = nodeModules.has(name);
  const isElectron = name === "electron" || name.startsWith("@sentry/electron");
  if (from.startsWith("packages/")) return !isNode && !isElectron;
  if (from.startsWith("pages/")) return !isNode && (!isElectron || name === "@sentry/electron/renderer");
  if (from.startsWith("src/preload/")) return !isNode;
  if (from.startsWith("src/engine/")) return name !== "electron";
  return true;
}

function findCircles(): void {
  const done = new Set<string>();
  const visit = (file: string, path: readonly string[]): void => {
    const at = path.indexOf(file);
    if (at >= 0) {
      faults.push(
        `imports in a circle: ${[...path.slice(at), file].map((one) => relative("", one)).join(" → ")}`,
      );
      return;
    }
    if (done.has(file)) return;
    for (const next of graph.get(file) ?? []) visit(next, [...path, file]);
    done.add(file);
  };
  for (const file of graph.keys()) visit(file, []);
}
