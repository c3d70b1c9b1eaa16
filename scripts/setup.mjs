// Brings a fresh clone to where everything else can run. Plain Node, since nothing is installed yet.
import { execFileSync } from "node:child_process";
import { accessSync, constants, statSync } from "node:fs";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const run = (command, args) => execFileSync(command, args, { cwd: root, stdio: "inherit" });
const writtenAt = (path) => statSync(join(root, path), { throwIfNoEntry: false })?.mtimeMs ?? 0;

export function setUp() {
  if (writtenAt("node_modules/.package-lock.json") < writtenAt("package-lock.json"))
    run("npm", ["ci", "--no-fund", "--no-audit", "--loglevel=error"]);
  run(process.execPath, ["scripts/generate.mjs"]);
  if (process.platform !== "darwin") findChromium();
}

function findChromium() {
  if (process.env.CHROMIUM || onPath("chromium")) return;
  if (process.getuid?.() === 0 && onPath("apt-get")) {
    console.log("Installing Chromium…");
    run("apt-get", ["update", "-qq"]);
    run("apt-get", ["install", "-y", "-qq", "chromium"]);
    return;
  }
  console.error("Zumo needs Chromium on this machine: run “sudo apt-get install chromium”, then try again.");
  process.exit(1);
}

function onPath(name) {
  return (process.env.PATH ?? "").split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, name), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) setUp();
