// Everything that must hold, from a fresh clone: types, lint and layers, tests, and the app as it ships. A step that
// fails doesn't keep the others from running. What failed runs once more, alone, and the last lines name it with the
// command that runs just that.
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, openSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, relative } from "node:path";
import { setUp } from "./setup.mjs";

await setUp({ forTests: true });
const startedAt = Date.now();
const reports = mkdtempSync(join(tmpdir(), "zumo-tests-"));
const checked = runBeside("check");
const failures = [...runVitest("unit"), ...(await checked())];
const built = runBeside("build");
failures.push(...runVitest("browser"));
const notBuilt = await built();
failures.push(...(notBuilt.length ? notBuilt : runBuiltApp()));
rmSync(reports, { recursive: true, force: true });

// What fails beside everything else may only have met a busy machine. More than a few at once have another cause.
const broken = failures.length > 5 ? failures : failures.filter(failsAlone);
const unsteady = failures.filter((one) => !broken.includes(one));
list("unsteady: these failed beside the others, and passed alone", unsteady);
list("these failed", broken);
console.log(`\n── ${broken.length ? "failed" : "all passed"}, after ${minutesSince(startedAt)}`);
if (broken.length) process.exitCode = 1;

function failsAlone({ name, command }) {
  console.log(`\n── once more, alone: ${name}`);
  return spawnSync(command, { shell: true, stdio: "inherit" }).status !== 0;
}

function list(title, those) {
  if (those.length) console.log(`\n── ${title}`);
  for (const { name, command } of those) console.log(`${name}\n    ${command}`);
}

function runVitest(step) {
  const report = join(reports, `${step}.json`);
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${report}`];
  return run(step, { options: reporters, failures: () => failedInVitest(readJson(report)) });
}

function runBuiltApp() {
  const report = join(reports, "e2e.json");
  return run("e2e", {
    options: ["--reporter=list,json"],
    environment: { PLAYWRIGHT_JSON_OUTPUT_FILE: report },
    failures: () => readJson(report).suites.flatMap(failedInPlaywright),
  });
}

/** Runs a step beside the next one. The result waits for it, and tells what it said and whether it failed. */
function runBeside(step) {
  const output = join(reports, `${step}.txt`);
  const file = openSync(output, "w");
  const ended = once(spawn("npm", ["run", "--silent", step], { stdio: ["ignore", file, file] }), "exit");
  return async () => {
    const [code] = await ended;
    console.log(`\n── ${step}\n${readFileSync(output, "utf8")}`);
    return code === 0 ? [] : [{ name: step, command: `npm run ${step}` }];
  };
}

/** Runs one step and gives what failed in it: the step as a whole where it can't tell more. */
function run(step, { options = [], environment = {}, failures: read = () => [] } = {}) {
  console.log(`\n── ${step}`);
  const from = Date.now();
  const { status } = spawnSync("npm", ["run", "--silent", step, "--", ...options], {
    stdio: "inherit",
    env: { ...process.env, ...environment },
  });
  console.log(`${step} took ${minutesSince(from)}`);
  if (status === 0) return [];
  const named = read();
  return named.length ? named : [{ name: step, command: `npm run ${step}` }];
}

function failedInVitest({ testResults }) {
  return testResults
    .filter(({ status }) => status === "failed")
    .flatMap(({ name, assertionResults }) => {
      const file = relative(process.cwd(), name);
      const failed = assertionResults.filter(({ status }) => status === "failed");
      if (!failed.length) return { name: `${file} as a whole`, command: `npx vitest run ${file}` };
      return failed.map(({ title, fullName }) => ({
        name: title,
        command: `npx vitest run ${file} -t "${patternOf(fullName)}"`,
      }));
    });
}

/** A name as a pattern that no shell reads anything into. */
function patternOf(name) {
  return name.replace(/[^\w ,]/g, ".");
}

/** The failed tests of a file, or of a group within one. */
function failedInPlaywright({ specs, suites = [] }) {
  const failed = specs
    .filter(({ ok }) => !ok)
    .map(({ title, file, line }) => ({ name: title, command: `npx playwright test ${file}:${line}` }));
  return [...failed, ...suites.flatMap(failedInPlaywright)];
}

/** Nothing when the step ended before it wrote its report. */
function readJson(file) {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch {
    return { testResults: [], suites: [] };
  }
}

function minutesSince(from) {
  const seconds = Math.round((Date.now() - from) / 1000);
  return `${Math.floor(seconds / 60)} min ${seconds % 60} s`;
}
