// Brings a fresh clone to where everything else can run. Plain Node, since nothing is installed yet.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { accessSync, constants, existsSync, statSync } from "node:fs";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const isMac = process.platform === "darwin";
const writtenAt = (path) => statSync(join(root, path), { throwIfNoEntry: false })?.mtimeMs ?? 0;

export async function setUp({ forTests = false } = {}) {
  if (!isNodeNewEnough())
    fail(`Zumo needs Node 22.13 or later, and this is ${process.versions.node}: install it, then try again.`);
  const missing = [];
  if (writtenAt("node_modules/.package-lock.json") < writtenAt("package-lock.json"))
    missing.push(["the packages", () => run("npm", ["ci", "--no-fund", "--no-audit", "--loglevel=error"])]);
  if (needsChromium()) missing.push(["Chromium", installChromium]);
  const names = missing.map(([name]) => name).join(" and ");
  // Each takes half a minute, and neither waits for the other.
  if (names) await step(`Installing ${names}`, () => Promise.all(missing.map(([, install]) => install())));
  if (isMac) await fetchMacPrograms(forTests);

  const generate = () => run(process.execPath, ["scripts/generate.mjs"], "inherit");
  if (writtenAt("packages/api/gen")) await generate();
  else await step("Generating the code of the API", generate);
}

async function run(command, args, output = "ignore") {
  const [code] = await once(
    spawn(command, args, { cwd: root, stdio: ["inherit", output, "inherit"] }),
    "exit",
  );
  if (code !== 0)
    fail(`Setting up failed at “${command} ${args.join(" ")}”: mend what it says above, then try again.`);
}

function fail(sentence) {
  console.error(sentence);
  process.exit(1);
}

/** The app's framework needs 22.13, which only a Mac runs. */
function isNodeNewEnough() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  return major > 22 || (major === 22 && minor >= 13) || (major === 20 && minor >= 19 && !isMac);
}

/** Says what begins, on a line of its own: what works may clear the one that it writes on. */
export function step(name, work) {
  console.log(`${name}…`);
  return work();
}

/** On a Mac, two of the packages bring the programs that run the app and its tests. */
async function fetchMacPrograms(forTests) {
  if (!writtenAt("node_modules/electron/path.txt"))
    await step("Fetching Electron", () => run(process.execPath, ["node_modules/electron/install.js"]));
  if (!forTests || hasChromium()) return;
  const { chromium } = await import("@playwright/test");
  if (!existsSync(chromium.executablePath()))
    await step("Fetching Chromium", () => run("npx", ["playwright", "install", "--no-shell", "chromium"]));
}

function hasChromium() {
  return Boolean(process.env.CHROMIUM) || onPath("chromium");
}

function needsChromium() {
  if (isMac || hasChromium()) return false;
  if (process.getuid?.() !== 0 || !onPath("apt-get"))
    fail("Zumo needs Chromium on this machine: run “sudo apt-get install chromium”, then try again.");
  return true;
}

async function installChromium() {
  await run("apt-get", ["update", "-qq"]);
  await run("apt-get", ["install", "-y", "-qq", "chromium"]);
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

if (process.argv[1] === fileURLToPath(import.meta.url)) await setUp({ forTests: true });
