/*
 * Plays the framework's utility processes with real Node child processes. Forking starts one with
 * service.cjs loaded ahead of the module, and its channel then carries plain messages, data for a
 * port and the closing of a port. What comes in is emitted to the app or given to the port
 * functions; what is meant for a port that the service holds goes out through deliver and
 * tellClosed. At its exit a process leaves the running set and its ports are released before the
 * app hears of it.
 */
import { fork, type ChildProcess, type ForkOptions } from "node:child_process";
import { constants } from "node:os";
import { join } from "node:path";
import type { ForkOptions as UtilityOptions } from "electron";
import { decode, encode } from "./codec.ts";
import { closedByHolder, releasePorts, sentThrough, type MessagePortMain, type PortHolder } from "./ports.ts";
import { needsReady } from "./readiness.ts";
import { Surface } from "./surface.ts";

/** What passes between this process and a service process, whose channel clones the data by itself. */
export type ProcessMessage =
  | { readonly kind: "message"; readonly data: unknown; readonly ports: readonly number[] }
  | { readonly kind: "port"; readonly port: number; readonly data: unknown }
  | { readonly kind: "port-closed"; readonly port: number };

/** Service processes that run now. */
export const running = new Set<UtilityProcess>();

/** A service process of the app: a real one, with its own exits and signals. */
class UtilityProcess extends Surface implements PortHolder {
  readonly heldPorts = new Set<number>();
  readonly serviceName: string;
  pid: number | undefined;
  readonly stdout: ChildProcess["stdout"];
  readonly stderr: ChildProcess["stderr"];
  private readonly child: ChildProcess;

  constructor(modulePath: string, args: readonly string[], options: UtilityOptions) {
    super("utilityProcess");
    this.serviceName = options.serviceName ?? "Node Utility Process";
    this.child = fork(modulePath, args, forkOptions(options));
    this.stdout = this.child.stdout;
    this.stderr = this.child.stderr;
    running.add(this);
    this.child.on("spawn", () => {
      this.pid = this.child.pid;
      this.emit("spawn");
    });
    // Without a listener, an error event of the child, such as a failed start, would be thrown in
    // this process.
    this.child.on("error", () => {});
    this.child.on("message", (message) => this.take(message as ProcessMessage));
    this.child.on("exit", (code, signal) => {
      running.delete(this);
      this.pid = undefined;
      releasePorts(this);
      // After a signal the code is null and the signal's number takes its place, so SIGKILL gives
      // 9.
      this.emit("exit", code ?? constants.signals[signal!]);
    });
  }

  postMessage(message: unknown, transfer: readonly unknown[] = []): void {
    const ports = transfer as readonly MessagePortMain[];
    // Goes before the handover, so the service knows the port by its id before the handover can
    // deliver anything through it.
    this.send({ kind: "message", data: message, ports: ports.map((port) => port.id) });
    for (const port of ports) port.handTo(this);
  }

  kill(): boolean {
    return this.child.kill();
  }

  /**
   * The bytes are decoded first because the channel clones values itself; take encodes what comes
   * back.
   */
  deliver(port: number, body: Uint8Array): void {
    this.send({ kind: "port", port, data: decode(body) });
  }

  tellClosed(port: number): void {
    this.send({ kind: "port-closed", port });
  }

  private send(message: ProcessMessage): void {
    // Once the channel has closed, messages are dropped. The empty callback keeps a failed send
    // from raising an error event.
    if (this.child.connected) this.child.send(message, () => {});
  }

  private take(message: ProcessMessage): void {
    if (message.kind === "message") this.emit("message", message.data);
    else if (message.kind === "port") sentThrough(message.port, encode(message.data));
    else closedByHolder(message.port);
  }
}

export const utilityProcess = {
  fork(modulePath: string, args: readonly string[] = [], options: UtilityOptions = {}) {
    needsReady("utilityProcess.fork");
    return new UtilityProcess(modulePath, args, options);
  },
};

function forkOptions({ stdio = "inherit", env, cwd, execArgv = [] }: UtilityOptions): ForkOptions {
  // The first entry of a list, for input, is dropped, as the service gets none: "pipe", "pipe",
  // "inherit" leaves "pipe" and "inherit". A plain "pipe" counts for both outputs.
  const outputs = typeof stdio === "string" ? [stdio, stdio] : stdio.slice(1, 3);
  return {
    execPath: process.env["STAND_IN_NODE"] ?? process.execPath,
    // Without its own list the process would take over this one's debugger.
    execArgv: ["--require", join(__dirname, "service.cjs"), ...execArgv],
    env: { ...(env ?? process.env), STAND_IN_VERSIONS: JSON.stringify(process.versions) },
    cwd,
    serialization: "advanced",
    stdio: ["ignore", ...outputs, "ipc"] as ForkOptions["stdio"],
  };
}
