// Brings a fresh clone to where everything else can run. Plain Node, since nothing is installed yet.
import { execFileSync } from "node:child_process";
import { accessSync, constants, statSync } from "node:fs";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const run = (command, args, output = "inherit") =>
  execFileSync(command, args, { cwd: root, stdio: ["inherit", output, "inherit"] });
const writtenAt = (path) => statSync(join(root, path), { throwIfNoEntry: false })?.mtimeMs ?? 0;

export function setUp() {
  if (writtenAt("node_modules/.package-lock.json") < writtenAt("package-lock.json"))
    step("Installing the packages", () =>
      run("npm", ["ci", "--no-fund", "--no-audit", "--loglevel=error"], "ignore"),
    );
  const generate = () => run(process.execPath, ["scripts/generate.mjs"]);
  if (writtenAt("packages/api/gen")) generate();
  else step("Generating the code of the API", generate);
  if (process.platform !== "darwin") findChromium();
}

/** Says what begins, and then how long it took. Gives what the work gives, a promise too. */
export function step(name, work) {
  const begunAt = Date.now();
  process.stdout.write(`${name}… `);
  const end = () => console.log(`${((Date.now() - begunAt) / 1000).toFixed(1)} s`);
  const result = work();
  if (result instanceof Promise) return result.finally(end);
  end();
  return result;
}

function findChromium() {
  if (process.env.CHROMIUM || onPath("chromium")) return;
  if (process.getuid?.() === 0 && onPath("apt-get")) {
    step("Installing Chromium", () => {
      run("apt-get", ["update", "-qq"], "ignore");
      run("apt-get", ["install", "-y", "-qq", "chromium"], "ignore");
    });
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
