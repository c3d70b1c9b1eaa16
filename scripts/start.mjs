// `npm start`: everything from a fresh clone to the running app with a service of its own.
// `npm run dev`: the same with pages that follow every change of their source.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { createServer } from "node:net";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { setTimeout as wait } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { setUp, step } from "./setup.mjs";

const root = fileURLToPath(new URL("..", import.meta.url));
const data = join(root, ".zumo");
const portFile = join(data, "port");
const development = process.argv.includes("--development");
const isMac = process.platform === "darwin";
const endMs = 5000;
const lookAgainMs = 100;

await setUp();
if (await isRunning()) {
  console.error(
    "Zumo is running already, from this folder: end that one with Ctrl+C before you start another.",
  );
  process.exit(1);
}
const isFirst = !existsSync(join(data, "cloud"));
mkdirSync(data, { recursive: true });
const renderer = await step("Building the app", development ? serveSources : build);
const program = isMac ? createRequire(import.meta.url)("electron") : join(root, "stand-ins/desktop/electron");
const children = [];
for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => end());
const api = await step("Starting the service, with sample people and their work", startService);
const lookPort = isMac || process.env.DISPLAY ? undefined : await freePort(0);
const switches = [`--user-data-dir=${join(data, "app")}`];
if (lookPort) switches.push(`--remote-debugging-port=${lookPort}`);
const app = start(program, [".", ...switches], {
  ZUMO_API_URL: api,
  ZUMO_BYTE_ORIGIN: api,
  ZUMO_WEBSITE: api,
  ...(renderer && { ZUMO_RENDERER_URL: renderer }),
  // With STAND_IN_PLATFORM=darwin the app finds itself on a Mac, which can be lent to the agents.
  ...(!isMac && {
    STAND_IN_MAC: join(data, "mac"),
    ZUMO_ZMD: join(root, "stand-ins/mac/runtime/MacOS/zmd"),
  }),
});
app.once("exit", (code) => end(code ?? 0));
const window = lookPort && (await step("Opening the window", findWindow));
console.log(`
Zumo is running. Sign in as jonas@tidewater.example, or with any new address to be welcomed: the code appears here.
Jonas has worked with the agent before${isFirst ? ", and it has just offered him something" : ""}. A few words to try:${isFirst ? "\n  Yes, please" : ""}
  Write a script for the film
  Make a teaser for the launch
  Ask me something with sketches
Whoever signs in as maya@tidewater.example finds more files: documents, slides, sheets, films and models in 3D.
`);
if (!development) console.log(`The public website: ${api}`);
if (renderer) console.log(`Every state of the app, for any browser: ${renderer}/dev/states`);
if (window)
  console.log(`This machine has no display. A Chromium browser shows the window inside its developer tools, where you can use it:
${window}
From another machine, first lead the port here: ssh -L ${lookPort}:127.0.0.1:${lookPort} <this machine>
`);

async function build() {
  const { createBuilder } = await import("vite");
  await (await createBuilder({ root, logLevel: "error" })).buildApp();
}

/** Builds what runs outside the pages, and serves the pages from their source. */
async function serveSources() {
  // The builds would leave the setting of what ships behind, which the server then goes by.
  process.env.NODE_ENV = "development";
  const vite = await import("vite");
  const options = { root, mode: "development", logLevel: "error" };
  const builder = await vite.createBuilder(options);
  for (const name of ["main", "engine", "preload"]) await builder.build(builder.environments[name]);
  const server = await vite.createServer({ ...options, server: { host: "127.0.0.1", port: 0 } });
  await server.listen();
  return `http://127.0.0.1:${server.httpServer.address().port}`;
}

async function startService() {
  const tsx = join(root, "node_modules/tsx/dist/cli.mjs");
  const port = String(await keptPort());
  const service = start(
    process.execPath,
    [tsx, "stand-ins/cloud/index.ts", "--port", port, "--data", join(data, "cloud")],
    {},
    ["ignore", "pipe", "inherit"],
  );
  service.once("exit", (code) => end(code ?? 1));
  const lines = createInterface({ input: service.stdout });
  const [line] = await once(lines, "line");
  // From now on it prints the mails that it sends.
  lines.on("line", (mail) => console.log(mail));
  return JSON.parse(line).api;
}

/** The address at which a browser shows the window that is drawn in memory, and lets people use it. */
async function findWindow() {
  const address = `127.0.0.1:${lookPort}`;
  for (;;) {
    const pages = await fetch(`http://${address}/json/list`).then(
      (response) => response.json(),
      () => [],
    );
    // It opens on an empty document first.
    const page = pages.find(({ url }) => url.startsWith(renderer ?? "http://zumo.localhost"));
    if (page) return `http://${address}/devtools/inspector.html?ws=${address}/devtools/page/${page.id}`;
    await wait(lookAgainMs);
  }
}

/** Whether the service of the last time still answers: a second one would write over its data. */
function isRunning() {
  return fetch(`http://127.0.0.1:${lastPort()}/dev/agent`, { signal: AbortSignal.timeout(endMs) }).then(
    ({ ok }) => ok,
    () => false,
  );
}

/** The port of the last time while it is free: a sign-in belongs to the address it was made with. */
async function keptPort() {
  const port = (await freePort(lastPort())) ?? (await freePort(0));
  writeFileSync(portFile, String(port));
  return port;
}

function lastPort() {
  return existsSync(portFile) ? Number(readFileSync(portFile, "utf8")) : 0;
}

function freePort(wanted) {
  return new Promise((resolve) => {
    const server = createServer();
    server.once("error", () => resolve(undefined));
    server.listen(wanted, "127.0.0.1", () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });
}

function start(command, args, environment, stdio = "inherit") {
  const child = spawn(command, args, { cwd: root, env: { ...process.env, ...environment }, stdio });
  children.push(child);
  return child;
}

function end(status = 0) {
  const running = children.filter((child) => child.exitCode === null && child.signalCode === null);
  if (!running.length) process.exit(status);
  for (const child of running) {
    child.removeAllListeners("exit");
    child.once("exit", () => end(status));
    child.kill("SIGTERM");
  }
  // An app that waits for an answer about unsaved changes would wait for ever here.
  setTimeout(() => {
    for (const child of running) child.kill("SIGKILL");
  }, endMs).unref();
}
