// Refuses imports that point upwards, leave their platform, lead to what is for tests, or run in a circle.
import { readdirSync, readFileSync } from "node:fs";
import { builtinModules } from "node:module";
import { dirname, join, normalize } from "node:path";

const root = join(import.meta.dirname, "..");

/** The pages' floors from the ground up: each is a folder of `pages`. */
const floors = [
  ...["platform", "api", "base", "ui"], // the ground
  ...["repositories", "viewers", "threads"], // what there is: files, chats and tasks
  ...["this-mac", "signin", "settings"], // who is here
  ...["files", "agent-pages", "results"], // what people look at
  ...["message-editor", "agent-work", "conversation"], // what they do with the agent
  ...["site", "dev", "app"], // around all this
];

/** What each folder outside the pages may import, besides itself and what all agree on. */
const allowed: Readonly<Record<string, readonly string[]>> = {
  "packages/agreed": [],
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

const nodeModules = new Set([...builtinModules, ...builtinModules.map((name) => `node:${name}`)]);

const sources = ["packages", "src", "pages", "stand-ins"].flatMap((folder) =>
  readdirSync(join(root, folder), { recursive: true, encoding: "utf8" })
    .map((file) => `${folder}/${file}`)
    .filter((file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$|\/(gen|testing)\//.test(file)),
);
const known = new Set(sources);
const faults: string[] = [];
/** For each folder, which of its files and rooms import which others, and an import that shows it. */
const folders = new Map<string, Map<string, Map<string, string>>>();

for (const file of sources) {
  if (file.startsWith("pages/") && floorOf(file) < 0)
    faults.push(`${file} stands on no floor. Move it into a folder of pages/ that has one.`);
  for (const name of importsOf(readFileSync(join(root, file), "utf8"))) {
    const target = name.startsWith("~/")
      ? name.slice(2)
      : name.startsWith(".")
        ? join(dirname(file), name)
        : "";
    if (target) {
      const path = resolveSource(normalize(target));
      const fault = faultOf(file, path);
      if (fault) faults.push(fault);
      else if (path !== file) note(file, path);
    } else if (!mayUsePlatform(file, name)) faults.push(`${file} must not import ${name}`);
  }
}
for (const [folder, children] of folders) if (folder !== "pages") findCircles(folder, children);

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

/** The number of the file's floor, from the ground up; -1 for a file beside the floors. */
function floorOf(path: string): number {
  return floors.indexOf(path.split("/")[1]!);
}

function faultOf(from: string, to: string): string | undefined {
  if (to.includes("/testing/")) return `${from} must not import ${to}, which is for tests alone.`;
  if (from.startsWith("pages/") && to.startsWith("pages/")) {
    if (floorOf(to) <= floorOf(from)) return undefined;
    return (
      `${from} must not import ${to}, which stands on a higher floor. ` +
      `Move the small piece that is wanted down to pages/${floors[floorOf(from)]} or below; hand in a screen from above.`
    );
  }
  const [fromArea, toArea] = [areaOf(from), areaOf(to)];
  if (fromArea === toArea || toArea === "packages/agreed") return undefined;
  const areas = from.startsWith("pages/") ? pagesMayImport(from) : (allowed[fromArea] ?? []);
  return areas.some((area) => to.startsWith(`${area}/`)) ? undefined : `${from} must not import ${to}`;
}

function pagesMayImport(from: string): readonly string[] {
  return from.startsWith("pages/dev/") ? ["packages/api", "packages/samples"] : ["packages/api"];
}

/** Notes an import between two pages at the deepest folder that holds both, any other between the files. */
function note(from: string, to: string): void {
  const areInPages = from.startsWith("pages/") && to.startsWith("pages/");
  const [fromParts, toParts] = areInPages ? [from.split("/"), to.split("/")] : [[from], [to]];
  const depth = fromParts.findIndex((part, index) => part !== toParts[index]);
  const folder = fromParts.slice(0, depth).join("/");
  const children = folders.get(folder) ?? new Map<string, Map<string, string>>();
  const imported = children.get(fromParts[depth]!) ?? new Map<string, string>();
  if (!imported.has(toParts[depth]!)) imported.set(toParts[depth]!, `${from} imports ${to}`);
  folders.set(folder, children.set(fromParts[depth]!, imported));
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

function findCircles(folder: string, children: ReadonlyMap<string, ReadonlyMap<string, string>>): void {
  const done = new Set<string>();
  const visit = (child: string, path: readonly string[]): void => {
    const at = path.indexOf(child);
    if (at >= 0) {
      const circle = [...path.slice(at), child];
      const imports = circle.slice(1).map((next, index) => `  ${children.get(circle[index]!)?.get(next)}`);
      faults.push(
        `${folder && `In ${folder}, `}imports run in a circle: ${circle.join(" → ")}. ` +
          `Move what both sides need into a file that imports neither.\n${imports.join("\n")}`,
      );
      return;
    }
    if (done.has(child)) return;
    for (const next of children.get(child)?.keys() ?? []) visit(next, [...path, child]);
    done.add(child);
  };
  for (const child of children.keys()) visit(child, []);
}
