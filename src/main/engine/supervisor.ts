import { longestFarewellMs } from "~/packages/agreed/leaving.ts";
import { channels } from "~/packages/agreed/page-messages.ts";
import type {
  Answer,
  Ask,
  EngineInit,
  FromEngine,
  NotificationDeed,
  ToEngine,
} from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import type { AppLife } from "../life.ts";

const settledAfterMs = 60_000;
const firstDelayMs = 500;
const longestDelayMs = 30_000;

/** What the supervisor needs of the engine's process. */
interface EngineProcess<Port> {
  readonly pid?: number | undefined;
  postMessage(message: ToEngine, transfer?: Port[]): void;
  on(event: "message", listener: (message: FromEngine) => void): unknown;
  on(event: "spawn", listener: () => void): unknown;
  on(event: "exit", listener: (code: number) => void): unknown;
}

/** What it needs of a page's frame. */
interface PageFrame<Port> {
  readonly detached: boolean;
  isDestroyed(): boolean;
  postMessage(channel: string, message: unknown, transfer?: Port[]): void;
}

/** What the engine tells of by itself. */
export type EngineReport = Exclude<FromEngine, Ask | { readonly type: "finished" | "done" }>;

export type AnswerText = Pick<Answer, "text" | "error">;

export interface EngineHost<Process, Frame, Port> {
  readonly fork: () => Process;
  readonly init: () => EngineInit;
  readonly channel: () => { readonly port1: Port; readonly port2: Port };
  /** The main frame of every window. */
  readonly pages: () => readonly Frame[];
  readonly trusted: (frame: Frame) => boolean;
  readonly life: Pick<AppLife, "isQuitting" | "onStay">;
  readonly exited: () => void;
  readonly report: (message: EngineReport) => void;
  /** Answers one request; `undefined` leaves it open for good. */
  readonly serve: (ask: Ask, engine: Process) => Promise<AnswerText | undefined>;
  readonly log: Log;
}

export interface Engine<Frame> {
  readonly startEngine: () => void;
  /** Hears of each engine that starts. */
  readonly onStart: (listener: () => void) => void;
  /** Gives a page its own port to the engine, as soon as one runs. */
  readonly connect: (frame: Frame) => void;
  /** Tells the running engine. What people did on a notification is told to each, until one of them has done it. */
  readonly tell: (message: ToEngine) => void;
  /**
   * Gives the engine time to bring to the service what people have just said or pressed. A reply on a notification that it
   * hasn't brought there by then is given back.
   */
  readonly finish: () => Promise<void>;
}

/** Keeps one engine running and the pages connected to it. */
export function superviseEngine<Port, Process extends EngineProcess<Port>, Frame extends PageFrame<Port>>(
  host: EngineHost<Process, Frame, Port>,
): Engine<Frame> {
  const { life, log } = host;
  const waiting = new Set<Frame>();
  /** What people did on notifications. */
  let undone: readonly NotificationDeed[] = [];
  let current: Process | undefined;
  let starts = 0;
  let restarts = 0;
  let pages = 0;
  let restart: NodeJS.Timeout | undefined;
  let finished = (): void => undefined;
  const listeners: (() => void)[] = [];

  // While the app was quitting, an engine that ended wasn't started again. Now that the app stays, it is.
  life.onStay(() => {
    if (current || !starts) return;
    host.exited();
    startEngine();
  });

  function startEngine(): void {
    clearTimeout(restart);
    const engine = host.fork();
    const startedAt = performance.now();
    current = engine;
    starts += 1;
    engine.on("spawn", () => void log("engine:spawn", { pid: engine.pid }));
    engine.on("exit", (code) => ended(engine, code, performance.now() - startedAt));
    engine.on("message", (message) => receive(engine, message));
    engine.postMessage(host.init());
    for (const deed of undone) engine.postMessage(deed);
    for (const listener of listeners) listener();
    const connected = connectWaiting();
    if (starts === 1) return;
    for (const frame of host.pages())
      if (!connected.has(frame) && host.trusted(frame)) frame.postMessage(channels.engineRestarted, null);
  }

  function connectWaiting(): ReadonlySet<Frame> {
    const frames = [...waiting].filter(
      (frame) => !frame.isDestroyed() && !frame.detached && host.trusted(frame),
    );
    waiting.clear();
    frames.forEach(connect);
    return new Set(frames);
  }

  function connect(frame: Frame): void {
    if (!current) {
      waiting.add(frame);
      return;
    }
    const { port1, port2 } = host.channel();
    pages += 1;
    current.postMessage({ type: "connect", page: pages }, [port1]);
    frame.postMessage(channels.enginePort, null, [port2]);
  }

  function tell(message: ToEngine): void {
    current?.postMessage(message);
    if (message.type === "notification") undone = [...undone, message];
  }

  function ended(engine: Process, code: number, ranMs: number): void {
    void log("engine:exit", { code });
    finished();
    if (engine === current) current = undefined;
    if (life.isQuitting()) return;
    host.exited();
    if (ranMs > settledAfterMs) restarts = 0;
    const delayMs = Math.min(longestDelayMs, firstDelayMs * 2 ** restarts);
    restarts += 1;
    restart = setTimeout(() => {
      if (!life.isQuitting()) startEngine();
    }, delayMs);
  }

  function receive(engine: Process, message: FromEngine): void {
    if (message.type === "finished") {
      finished();
      return;
    }
    if (message.type === "done") {
      undone = undone.filter(({ deed }) => deed !== message.deed);
      return;
    }
    if (!("id" in message)) {
      if (engine === current) host.report(message);
      return;
    }
    void host.serve(message, engine).then((answer) => {
      // It may have ended since.
      if (answer && engine === current) engine.postMessage({ type: "answer", id: message.id, ...answer });
    });
  }

  async function finish(): Promise<void> {
    if (current)
      await new Promise<void>((resolve) => {
        const limit = setTimeout(resolve, longestFarewellMs);
        finished = () => {
          clearTimeout(limit);
          resolve();
        };
        current?.postMessage({ type: "finish" });
      });
    for (const { action } of undone)
      if (action.verb === "reply")
        host.report({ type: "unsent-reply", link: action.banner.link, reply: action.text });
    undone = [];
  }

  const onStart = (listener: () => void): void => void listeners.push(listener);

  return { startEngine, onStart, connect, tell, finish };
}
