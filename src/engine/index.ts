// The engine's process: the one part of the app that talks to the API and to this computer's daemon.
import type { FromEngine, ToEngine } from "~/src/shared/engine-messages.ts";
import { openLog, type Log } from "~/src/shared/log.ts";
import { createEngine, type Engine } from "./engine.ts";
import { adapt, connectHost, type ProcessMessagePort } from "./host.ts";

interface ProcessChannel {
  on(
    event: "message",
    listener: (event: { readonly data: unknown; readonly ports: readonly ProcessMessagePort[] }) => void,
  ): void;
  postMessage(message: FromEngine): void;
}

const port = (process as unknown as { readonly parentPort: ProcessChannel }).parentPort;
const host = connectHost((message) => port.postMessage(message));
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
      engine = createEngine(message, log);
      return;
    case "connect":
      if (ports[0]) engine?.connect(adapt(ports[0]), message.page);
      return;
    case "answer":
      host.answer(message);
      return;
    case "presence":
    case "woke":
    case "notification":
    case "this-mac":
      return;
    default:
      message satisfies never;
  }
});
