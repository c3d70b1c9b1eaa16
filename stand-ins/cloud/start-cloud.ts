import { randomUUID } from "node:crypto";
import { setMaxListeners } from "node:events";
import { rmSync } from "node:fs";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { startAgent } from "./agent/agent.ts";
import { openThreads } from "./agent/threads.ts";
import { answerCalls } from "./answer-calls.ts";
import { createChanges } from "./changes.ts";
import { createClock } from "./clock.ts";
import type { Cloud } from "./cloud.ts";
import { type Faults, faultInterceptor, faultOf } from "./faults.ts";
import { pages } from "./pages.ts";
import { addSamples } from "./samples.ts";
import { registerServices } from "./services.ts";
import { openState } from "./state.ts";

export interface RunningCloud {
  /** Where it answers, such as "http://127.0.0.1:41234". */
  readonly origin: string;
  /** What tests look into and change; call `changed` after a change. */
  readonly cloud: Cloud;
  readonly setFaults: (faults: Faults) => void;
  /** How often a method was called, written "AuthService/GetSession"; "*" counts every call. */
  readonly callsOf: (method: string) => number;
  /** Ends every connection and saves. */
  readonly close: () => Promise<void>;
}

interface Options {
  /** 0 lets the system choose. */
  readonly port: number;
  /** The folder that keeps the state and the bytes. */
  readonly data: string;
  readonly now?: () => number;
  /** How long the agent takes: 1 is lifelike, less is faster. */
  readonly pace?: number;
  /** On a first start, people have worked with their agent before. */
  readonly past?: boolean;
  /** Gets a line for each mail that is sent. */
  readonly tell?: (line: string) => void;
}

/** Plays the cloud API on this machine, for development and tests. */
export async function startCloud({
  port,
  data,
  now = Date.now,
  pace = 1,
  past = false,
  tell = () => {},
}: Options): Promise<RunningCloud> {
  const file = openState(data);
  const clock = createClock(now, pace);
  // Chats without the state they belong to are left from a first start that broke off.
  if (file.isNew) rmSync(join(data, "threads"), { recursive: true, force: true });
  const changes = createChanges();
  // Every open call listens for the end, and Node warns of more than ten. Said of one signal, it fails where tests have a
  // page's signals.
  setMaxListeners(0);
  const closing = new AbortController();
  let origin = "";
  let faults: Faults = {};
  const held: (() => void)[] = [];
  const setFaults = (next: Faults): void => {
    faults = next;
    for (const goOn of held.splice(0)) goOn();
  };
  const cloud: Cloud = {
    state: file.state,
    changes,
    changed: (...topics) => {
      file.changed();
      for (const topic of topics) changes.announce(topic);
    },
    threads: openThreads(data, changes, clock.now),
    switches: { silent: new Set(), forgetsCursor: false },
    heldAt: new Set(),
    now: clock.now,
    pause: clock.pause,
    tell,
    origin: () => origin,
    folder: data,
    closing: closing.signal,
  };
  const agent = startAgent(cloud);
  const calls = new Map<ServerResponse, string>();
  const counts = new Map<string, number>();
  const answerPage = pages(cloud, {
    faults: () => faults,
    setFaults,
    cutStreams: (method) => {
      for (const [response, called] of calls)
        if (method === "*" || method === called) response.socket?.destroy();
    },
  });
  const answerCall = answerCalls({
    routes: (router) => registerServices(router, cloud, agent),
    prefix: "/api",
    interceptors: [faultInterceptor(() => faults)],
    shutdownSignal: closing.signal,
    otherwise: (request, response) => void answerPage(request, response),
  });

  const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const method = methodOf(request);
    if (method) {
      for (const counted of [method, "*"]) counts.set(counted, (counts.get(counted) ?? 0) + 1);
      calls.set(response, method);
      response.on("close", () => calls.delete(response));
    }
    const faultNow = () => (method ? faultOf(faults, method) : undefined);
    let fault = faultNow();
    while (fault?.held) {
      // oxlint-disable-next-line no-await-in-loop -- until the faults hold it no more
      await new Promise<void>((goOn) => void held.push(goOn));
      fault = faultNow();
    }
    if (fault?.delayMs) await wait(fault.delayMs, undefined, { ref: false });
    // Nothing is done for a caller who gave up meanwhile.
    if (response.destroyed) return;
    if (!fault?.anonymous) response.setHeader("x-request-id", randomUUID());
    if (fault?.cut) request.socket.destroy();
    else if (!fault?.silent) answerCall(request, response);
  };
  const server = createServer((request, response) => void answer(request, response));
  if (file.isNew) await addSamples(cloud, clock, past ? agent : undefined);
  file.begin();
  await listen(server, port);
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  return {
    origin,
    cloud,
    setFaults,
    callsOf: (method) => counts.get(method) ?? 0,
    close: async () => {
      closing.abort();
      const closed = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      await closed;
      await agent.close();
      cloud.threads.close();
      file.close();
    },
  };
}

/** The name under which faults are set: an RPC's own, "Bytes/Put" and "Bytes/Get" for the byte store. */
function methodOf({ url = "", method }: IncomingMessage): string | undefined {
  if (url.startsWith("/bytes/") && method !== "OPTIONS") return method === "PUT" ? "Bytes/Put" : "Bytes/Get";
  return /^\/api\/[\w.]+\.(\w+\/\w+)$/.exec(url)?.[1];
}

function listen(server: Server, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "127.0.0.1", () => resolve());
  });
}
