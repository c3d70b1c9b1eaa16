/*
 * Runs a real manager against scripted surroundings: a clock that is wound by hand, a service in
 * the same process and an event emitter that poses as the daemon. scriptMac writes a registration
 * first, then builds the manager over that folder and follows its watch stream. Session reads,
 * enrollments, and starts and ends of the daemon pass through note, which records the time and
 * fails whatever the outage covers. A test plays the clock forward and compares the recorded times
 * with the waits it expects.
 */
import { EventEmitter } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { PassThrough } from "node:stream";
import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { onTestFinished } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import {
  type LocalComputer,
  LocalComputerService,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { implement, inProcess } from "~/packages/engine/in-process.ts";
import { handClock } from "~/tests/hand-clock.ts";
import { localComputer } from "../manager.ts";
import { newBootstrapToken, writeRegistration } from "../registration.ts";
import type { LocalComputerOptions } from "../state.ts";

const zmd = join(import.meta.dirname, "../../../../stand-ins/mac/runtime/MacOS/zmd");

type Happening = "session read" | "enrollment" | "daemon start" | "daemon end";

interface Script {
  /** Calls that the service answers only with a passing failure. */
  readonly failing?: readonly Happening[];
  /** The daemon ends as soon as it runs. */
  readonly isCrashing?: boolean;
  /** It holds a connection. */
  readonly isConnected?: boolean;
  /** Only force ends it. */
  readonly isHanging?: boolean;
}

/**
 * An enrolled Mac whose daemon is no process and whose time passes at will. It tells when each thing happened, in
 * seconds.
 */
export async function scriptMac({ failing = [], isCrashing, isConnected, isHanging }: Script) {
  // A set of its own, so that endOutage can empty it while the manager runs.
  const outage = new Set(failing);
  const home = mkdtempSync(join(tmpdir(), "zumo-scripted-"));
  // Vitest runs these hooks in reverse order, so the folder goes only after the later hook has
  // wound the manager down.
  onTestFinished(() => rmSync(home, { recursive: true, force: true, maxRetries: 5 }));
  const folder = join(home, "zmd");
  const clock = handClock();
  const happened: { readonly what: Happening; readonly at: number }[] = [];
  const note = (what: Happening) => {
    // Recorded before the failure is thrown, so failed tries count in timesOf. The clock's 31,000
    // ms become 31.
    happened.push({ what, at: clock.now() / 1000 });
    if (outage.has(what)) throw new ConnectError("Come back later.", Code.Unavailable);
  };

  await writeRegistration(folder, {
    endpoint: "here",
    userID: "maya",
    workspaceID: "studio",
    workspaceName: "Studio",
    nodeID: "this-mac",
    bootstrapToken: newBootstrapToken(),
    gatewayURL: "gateway",
  });
  // The updates folder has to exist before the status file is written into it.
  for (const place of [join(folder, "updates"), join(folder, "drive"), `${folder}-toolbox`]) mkdirSync(place);
  // A generation of 1 stands for a welcomed connection, and the test's own pid makes sure that the
  // process named there is alive.
  if (isConnected)
    writeFileSync(
      join(folder, "updates/status.json"),
      JSON.stringify({ pid: process.pid, generation: 1, version: "", state: "" }),
    );

  const startDaemon = () => {
    note("daemon start");
    // The pid is borrowed from the test process, so a liveness check passes even after the
    // scripted end. Only exitCode tells that this child is over.
    const child = Object.assign(new EventEmitter(), {
      pid: process.pid,
      exitCode: null as number | null,
      signalCode: null,
      stdin: new PassThrough(),
      stdout: new PassThrough(),
      stderr: new PassThrough(),
      kill(signal: string) {
        // A hanging daemon ignores SIGTERM, though kill still returns true. endChild follows with
        // SIGKILL after 30 seconds.
        if (!isHanging || signal === "SIGKILL") end();
        return true;
      },
    });
    const end = () => {
      // A second kill neither records another end nor emits the events again.
      if (child.exitCode !== null) return;
      note("daemon end");
      // Set before the events, so that a listener which asks hasEnded gets the right answer.
      child.exitCode = 1;
      child.emit("exit", 1, null);
      child.emit("close", 1, null);
    };
    // Put off until startDaemon has returned, because the manager can attach its listeners only to
    // a child that it has.
    setImmediate(() => {
      child.emit("spawn");
      if (isCrashing) end();
    });
    return child;
  };
  const manager = localComputer({
    appId: "com.zumo.desktop.test",
    product: "Zumo",
    folder,
    zmd,
    logs: home,
    endpoint: "here",
    api: createRouterTransport(({ service }) => {
      service(AuthService, {
        getSession() {
          note("session read");
          // The same user as in the registration, so the session belongs to whoever enrolled this
          // Mac.
          return { user: { id: "maya" } };
        },
      });
      service(ComputerService, {
        enrollLocalComputer() {
          note("enrollment");
          return { gatewayUrl: "gateway" };
        },
      });
    }),
    log: async () => {},
    build: "4",
    settings: join(home, "this-mac.json"),
    platform: "darwin",
    os: "26.6",
    report: () => {},
    reach: async () => "allowed",
    run: async () => ({ stdout: "", stderr: "" }),
    spawn: startDaemon as unknown as LocalComputerOptions["spawn"],
    clock,
  });
  const pages = createClient(
    LocalComputerService,
    inProcess([implement(LocalComputerService, manager.service)]),
  );
  const closing = new AbortController();
  let latest: LocalComputer | undefined;
  const follow = async () => {
    for await (const { computer } of pages.watchLocalComputer({}, { signal: closing.signal }))
      latest = computer;
  };
  follow().catch(() => {});
  onTestFinished(async () => {
    closing.abort();
    manager.signedOut();
    // A minute leaves room for the 30 seconds that a hanging daemon gets before it is killed.
    await clock.play(60_000);
  });
  return {
    manager,
    pages,
    clock,
    /** The newest message that the pages got. */
    computer: () => latest,
    endOutage: () => outage.clear(),
    /** When this happened, as seconds since the start. */
    timesOf: (what: Happening) => happened.filter((one) => one.what === what).map(({ at }) => at),
  };
}
