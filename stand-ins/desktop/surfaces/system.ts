// Small parts of the system that the app only asks or tells something.
import { readFile } from "node:fs/promises";
import { request as requestPlainly, type RequestOptions } from "node:http";
import { request as requestSecurely } from "node:https";
import { Readable } from "node:stream";
import { fileURLToPath } from "node:url";
import { complete } from "../complete.ts";
import { Surface } from "../surface.ts";
import { microphone } from "./microphone.ts";

export const systemPreferences = complete("systemPreferences", {
  getMediaAccessStatus: () => microphone.access,
  askForMediaAccess: () => microphone.ask(),
  /** For tests. */
  microphone,
  getUserDefault: () => undefined,
});

export const crashReporter = complete("crashReporter", {
  start() {},
  addExtraParameter() {},
  removeExtraParameter() {},
});

export const net = complete("net", {
  isOnline: () => true,
  request: (options: RequestOptions) =>
    (options.protocol === "https:" ? requestSecurely : requestPlainly)(options),
  fetch: async (input: string | Request, init?: RequestInit) => {
    const url = typeof input === "string" ? input : input.url;
    if (url.startsWith("file:")) return new Response(await readFile(fileURLToPath(url)));
    const answer = await fetch(input, init).catch(failPlainly);
    // It ends a request that is to follow no redirect by itself, instead of showing where that leads.
    if (init?.redirect === "manual" && answer.headers.has("location")) failPlainly("Redirect was cancelled");
    return new Response(answer.body && asWeb(Readable.from(piecesOf(answer.body))), answer);
  },
});

/** The app updates itself; the framework's own updater does nothing here. */
export const autoUpdater = new Surface("autoUpdater");

function asWeb(readable: Readable): ReadableStream<Uint8Array> {
  return Readable.toWeb(readable) as unknown as ReadableStream<Uint8Array>;
}

async function* piecesOf(body: ReadableStream<Uint8Array>): AsyncGenerator<Uint8Array> {
  try {
    yield* body;
  } catch (error) {
    failPlainly(error);
  }
}

/** The network's failures are no TypeErrors here, as they are elsewhere. */
function failPlainly(cause: unknown): never {
  throw new Error(`net::ERR_FAILED: ${String(cause)}`);
}
