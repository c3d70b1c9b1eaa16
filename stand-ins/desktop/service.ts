// Loaded into each service process before its own code.
import { EventEmitter } from "node:events";
import { join } from "node:path";
import { answerRequires } from "./electron-module.ts";
import { presentProcess, presentVersions } from "./platform.ts";
import type { ProcessMessage } from "./utility-process.ts";

const ports = new Map<number, Port>();
const send = (message: ProcessMessage) => process.send?.(message);

class Port extends EventEmitter {
  private readonly id: number;
  /**
   * An array while the port waits for `start`, undefined from then on; `take` tells the two states
   * apart by this.
   */
  private early: unknown[] | undefined = [];

  constructor(id: number) {
    super();
    this.id = id;
    ports.set(id, this);
  }

  postMessage(message: unknown): void {
    if (ports.has(this.id)) send({ kind: "port", port: this.id, data: message });
  }

  start(): void {
    const early = this.early ?? [];
    // Cleared before the replay: otherwise `take` would push each message back onto the array
    // being looped over, and the loop would never end.
    this.early = undefined;
    for (const data of early) this.take(data);
  }

  close(): void {
    // The id goes at the first close, so a second one sends and emits nothing, and `postMessage`
    // drops what comes later.
    if (!ports.delete(this.id)) return;
    send({ kind: "port-closed", port: this.id });
    this.emit("close");
  }

  take(data: unknown): void {
    if (this.early) this.early.push(data);
    else this.emit("message", { data, ports: [] });
  }
}

/** Keeps messages until someone listens, so that none is lost while the service loads. */
class ParentPort extends EventEmitter {
  private early: unknown[] = [];

  constructor() {
    super();
    // Node emits `newListener` before it adds the listener, so the replay waits for the next tick,
    // when the listener is there to hear it.
    this.on("newListener", (event) => {
      if (event === "message")
        process.nextTick(() => {
          for (const message of this.early.splice(0)) this.emit("message", message);
        });
    });
  }

  postMessage(message: unknown): void {
    send({ kind: "message", data: message, ports: [] });
  }

  take(message: unknown): void {
    // While older messages still wait, a new one joins them even if someone listens already;
    // emitted at once, it would overtake them.
    if (this.listenerCount("message") && !this.early.length) this.emit("message", message);
    else this.early.push(message);
  }
}

presentProcess("utility");
answerRequires(join(__dirname, "utility.cjs"));
presentVersions(JSON.parse(process.env["STAND_IN_VERSIONS"] ?? "{}") as Record<string, string>);
const parentPort = new ParentPort();
Object.assign(process, { parentPort });

process.on("message", (message: ProcessMessage) => {
  if (message.kind === "message")
    parentPort.take({ data: message.data, ports: message.ports.map((id) => new Port(id)) });
  else if (message.kind === "port") ports.get(message.port)?.take(message.data);
  else {
    // The other side closed this port, so it is removed without `close`, which would send word of
    // the closing back.
    const port = ports.get(message.port);
    ports.delete(message.port);
    port?.emit("close");
  }
});
// Without its parent the service has nobody to serve, so it ends too.
process.on("disconnect", () => process.exit(0));
