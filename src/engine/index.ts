// The engine's process: the one part of the app that talks to the API and to this computer's daemon.
import { createRequire } from "node:module";
import type { FromEngine, ToEngine } from "~/src/shared/engine-messages.ts";
import { openLog, type Log } from "~/src/shared/log.ts";
import { privately } from "~/src/shared/report.ts";
import { forwardCrashLogs } from "./crash-logs.ts";
import { createEngine, type Engine } from "./engine.ts";
import { adapt, connectMainProcess, type ProcessMessagePort } from "./main-process.ts";
import { systemFetch } from "./network.ts";

interface ProcessChannel {
  on(
    event: "message",
    listener: (event: { readonly data: unknown; readonly ports: readonly ProcessMessagePort[] }) => void,
  ): void;
  postMessage(message: FromEngine): void;
}

/** All that this process uses of the framework, which answers `require` in each of its processes. */
const { net } = createRequire(import.meta.url)("electron") as {
  readonly net: { readonly fetch: typeof fetch };
};
const network = systemFetch((address, options) => net.fetch(address, options));
const port = (process as unknown as { readonly parentPort: ProcessChannel }).parentPort;
const main = connectMainProcess((message) => port.postMessage(message));
let log: Log = () => Promise.resolve();
let engine: Engine | undefined;

// One service's fault must not take the others, and every open page, down with it.
process.on(
  "uncaughtException",
  (error) => void log("engine:uncaught", { error: error.stack ?? String(error) }),
);
process.on("unhandledRejection", (reason) => void log("engine:unhandled", { reason: String(reason) }));

port.on("message", ({ data, ports }) => {
  const message = data as ToEngine;
  switch (message.type) {
    case "init":
      log = openLog(message.logs, "engine");
      void log("start", { version: message.version, framework: process.versions["electron"] });
      if (message.crashReports) void reportCrashes();
      if (message.crashLogs) {
        forwardCrashLogs(message.crashLogs, message.data, log, { post: network, now: Date.now }).catch(
          (error: unknown) => log("crash-logs:failed", { error: String(error) }),
        );
      }
      engine = createEngine(message, main, log, network);
      return;
    case "connect":
      if (ports[0]) engine?.connect(adapt(ports[0]), message.page);
      return;
    case "answer":
      main.answer(message);
      return;
    case "presence":
      engine?.notifications.presence(message.presence);
      return;
    case "woke":
      engine?.notifications.woke();
      return;
    case "notification":
      void engine?.notifications
        .act(message.action, message.deed)
        .finally(() => port.postMessage({ type: "done", deed: message.deed }));
      return;
    case "this-mac":
      engine?.actOnThisMac(message.action);
      return;
    case "finish":
      void Promise.resolve(engine?.finish()).then(() => port.postMessage({ type: "finished" }));
      return;
    default:
      message satisfies never;
  }
});

/** Crashes of this process travel through the main process's reports, which scrub them. */
async function reportCrashes(): Promise<void> {
  const { init } = await import("@sentry/electron/utility");
  init(privately);
}
