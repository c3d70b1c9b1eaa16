// Brings a fresh clone to where everything else can run. Plain Node, since nothing is installed yet.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { statSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { findChromium, findHeadlessChromium } from "../stand-ins/desktop/find-chromium.mjs";

const root = fileURLToPath(new URL("..", import.meta.url));
const isMac = process.platform === "darwin";
const isRoot = process.getuid?.() === 0;
const writtenAt = (path) => statSync(join(root, path), { throwIfNoEntry: false })?.mtimeMs ?? 0;

export async function setUp({ forTests = false } = {}) {
  if (!isNodeNewEnough())
    fail(`Zumo needs Node 22.13 or later, and this is ${process.versions.node}: install it, then try again.`);
  const missing = [];
  if (writtenAt("node_modules/.package-lock.json") < writtenAt("package-lock.json"))
    missing.push(["the packages", () => run("npm", ["ci", "--no-fund", "--no-audit", "--loglevel=error"])]);
  // On a Mac, the app has a browser of its own.
  const lacksChromium = () => (forTests || !isMac) && !findChromium();
  // Tests are quicker with Debian's other build, and do without where there is none.
  const program = findChromium();
  const lacksHeadless = forTests && program?.startsWith("/usr/lib/") && findHeadlessChromium() === program;
  if (isRoot && (lacksChromium() || lacksHeadless))
    missing.push([
      "Chromium",
      () => installPackages("chromium", ...(forTests ? ["chromium-headless-shell"] : [])),
    ]);
  const names = missing.map(([name]) => name).join(" and ");
  // Each takes half a minute, and neither waits for the other.
  if (names) await step(`Installing ${names}`, () => Promise.all(missing.map(([, install]) => install())));
  if (isMac && !writtenAt("node_modules/electron/path.txt"))
    await step("Fetching Electron", () => run(process.execPath, ["node_modules/electron/install.js"]));
  if (lacksChromium()) await step("Fetching Chromium", fetchChromium);

  const generate = () => run(process.execPath, ["scripts/generate.mjs"], "inherit");
  if (writtenAt("packages/api/gen")) await generate();
  else await step("Generating the code of the API", generate);
}

async function run(command, args, output) {
  if (!(await succeeds(command, args, output)))
    fail(`Setting up failed at “${command} ${args.join(" ")}”: mend what it says above, then try again.`);
}

async function succeeds(command, args, output = "ignore") {
  const child = spawn(command, args, { cwd: root, stdio: ["inherit", output, "inherit"] });
  // There may be no such program.
  const [code] = await once(child, "exit").catch(() => []);
  return code === 0;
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

/** Debian's packages, each by itself. Elsewhere there may be none, or another way to install. */
async function installPackages(...names) {
  await succeeds("apt-get", ["update", "-qq"]);
  for (const name of names) await succeeds("apt-get", ["install", "-y", "-qq", name]);
}

/** The one that the tests' own package brings, with the libraries that it needs where these may be installed. */
async function fetchChromium() {
  await succeeds("npx", ["playwright", "install", "--no-shell", "chromium"]);
  if (isRoot) await succeeds("npx", ["playwright", "install-deps", "chromium"]);
  if (!findChromium())
    fail(
      "Zumo needs Chromium, which couldn’t be fetched: install it, or name its program in CHROMIUM, then try again.",
    );
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await setUp({ forTests: true });
