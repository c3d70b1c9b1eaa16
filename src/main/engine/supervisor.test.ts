import { EventEmitter } from "node:events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Banner, EngineInit, ToEngine } from "~/src/shared/engine-messages.ts";
import { appLife } from "../life.ts";
import { type AnswerText, type EngineHost, type EngineReport, superviseEngine } from "./supervisor.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

class Process extends EventEmitter {
  readonly received: ToEngine[] = [];
  postMessage(message: ToEngine): void {
    this.received.push(message);
  }
}

class Frame {
  readonly received: string[] = [];
  detached = false;
  isDestroyed(): boolean {
    return false;
  }
  postMessage(channel: string): void {
    this.received.push(channel);
  }
}

function supervised(changes: Partial<EngineHost<Process, Frame, string>> = {}) {
  const processes: Process[] = [];
  const state = { life: appLife(), pages: [] as Frame[] };
  const engine = superviseEngine<string, Process, Frame>({
    fork() {
      const process = new Process();
      processes.push(process);
      return process;
    },
    init: () => ({ type: "init" }) as EngineInit,
    channel: () => ({ port1: "engine's", port2: "page's" }),
    pages: () => state.pages,
    trusted: () => true,
    life: state.life,
    exited: () => {},
    report: () => {},
    serve: () => Promise.resolve({}),
    log: () => Promise.resolve(),
    ...changes,
  });
  return { engine, processes, state };
}

test("an engine that keeps ending is started ever later, and soon again after a good run", () => {
  const { engine, processes } = supervised();
  engine.startEngine();
  const endAndMeasure = () => {
    const count = processes.length;
    processes.at(-1)!.emit("exit", 1);
    let waitedMs = 0;
    for (; processes.length === count; waitedMs += 500) vi.advanceTimersByTime(500);
    return waitedMs;
  };
  expect(Array.from({ length: 8 }, endAndMeasure)).toEqual([
    500, 1000, 2000, 4000, 8000, 16_000, 30_000, 30_000,
  ]);
  vi.advanceTimersByTime(60_001);
  expect(endAndMeasure()).toBe(500);
});

test.each<[string, (end: () => void, quit: () => void) => void]>([
  [
    "ends after the app began to quit",
    (end, quit) => {
      quit();
      end();
    },
  ],
  [
    "is due to start again by then",
    (end, quit) => {
      end();
      quit();
    },
  ],
])("an engine that %s comes back only when the person stays", (_, happens) => {
  const { engine, processes, state } = supervised();
  engine.startEngine();
  happens(() => processes[0]!.emit("exit", 1), state.life.quit);
  vi.advanceTimersByTime(60_000);
  expect(processes).toHaveLength(1);
  state.life.stay();
  expect(processes).toHaveLength(2);
  processes[1]!.emit("exit", 1);
  vi.advanceTimersByTime(60_000);
  expect(processes).toHaveLength(3);
});

test("pages get their ports in time: now, at the next start, or after a notice", () => {
  const { engine, processes, state } = supervised();
  const [open, early, gone] = [new Frame(), new Frame(), new Frame()];
  state.pages = [open, early];
  engine.startEngine();
  engine.connect(open);
  processes[0]!.emit("exit", 1);
  engine.connect(early);
  engine.connect(gone);
  gone.detached = true;
  expect(early.received).toEqual([]);
  vi.advanceTimersByTime(500);
  expect(open.received).toEqual(["engine:port", "engine:restarted"]);
  expect(early.received).toEqual(["engine:port"]);
  expect(gone.received).toEqual([]);
  expect(processes[1]!.received).toEqual([{ type: "init" }, { type: "connect", page: 2 }]);
});

test("a reply written on a notification is told to every engine until one has sent it, and given back at the end", async () => {
  const reported: EngineReport[] = [];
  const { engine, processes } = supervised({ report: (message) => void reported.push(message) });
  const [first, second] = ["Thanks", "Later"].map((text): ToEngine => ({
    type: "notification",
    deed: text,
    action: { banner: { link: "zumo://chat" } as Banner, verb: "reply", text },
  }));
  engine.startEngine();
  processes[0]!.emit("exit", 1);
  engine.tell({ type: "woke" });
  engine.tell(first!);
  vi.advanceTimersByTime(500);
  engine.tell(second!);
  processes[1]!.emit("message", { type: "done", deed: "Thanks" });
  processes[1]!.emit("exit", 1);
  vi.advanceTimersByTime(1000);
  const finished = engine.finish();
  processes[2]!.emit("message", { type: "finished" });
  await finished;
  expect(processes.map(({ received }) => received)).toEqual([
    [{ type: "init" }],
    [{ type: "init" }, first, second],
    [{ type: "init" }, second, { type: "finish" }],
  ]);
  expect(reported).toEqual([{ type: "unsent-reply", link: "zumo://chat", reply: "Later" }]);
});

test("an answer reaches only the engine that asked", async () => {
  const answers: ((answer: AnswerText) => void)[] = [];
  const { engine, processes } = supervised({
    serve: () => new Promise((resolve) => void answers.push(resolve)),
  });
  engine.startEngine();
  processes[0]!.emit("message", { type: "open", id: 1, text: "x" });
  processes[0]!.emit("message", { type: "copy", id: 2, text: "x" });
  answers[1]!({ text: "" });
  await vi.advanceTimersByTimeAsync(0);
  expect(processes[0]!.received).toContainEqual({ type: "answer", id: 2, text: "" });
  processes[0]!.emit("exit", 1);
  await vi.advanceTimersByTimeAsync(500);
  answers[0]!({ text: "token" });
  await vi.advanceTimersByTimeAsync(0);
  expect(processes[1]!.received).toEqual([{ type: "init" }]);
});
