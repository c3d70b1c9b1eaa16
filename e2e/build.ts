import { execFileSync } from "node:child_process";
import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";

const root = join(import.meta.dirname, "..");
const folders = ["packages", "pages", "resources", "scripts", "src"];
const files = ["index.html", "package.json", "vite.config.ts"];

/** End-to-end tests and benchmarks run what is built: changes made since then are built first. */
export default function buildWhenStale(): void {
  const builtAt = writtenAt("dist/main/index.js");
  const sources = folders.flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: "utf8" })
      .filter((file) => !/\.test\.tsx?$/.test(file))
      .map((file) => join(folder, file)),
  );
  if ([...files, ...sources].some((file) => writtenAt(file) > builtAt))
    execFileSync("npm", ["run", "--silent", "build"], { cwd: root, stdio: ["ignore", "ignore", "inherit"] });
}

function writtenAt(file: string): number {
  return statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
