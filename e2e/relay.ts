import { createServer, type IncomingMessage, request as ask, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";

/**
 * What becomes of a call: it never reaches the service; it does so a moment later, if its caller still waits; the service
 * acts and its answer gets lost; the service acts and nothing ever comes; a stream ends in the middle of its first
 * message; or a gateway answers with a page of its own.
 */
type Break =
  | "lost"
  | "late"
  | "answer lost"
  | "hanging"
  | "ends inside a message"
  | { readonly page: number };

export interface Relay {
  readonly origin: string;
  /** Breaks the next calls of a method, written "SessionService/SendMessage". */
  readonly break: (method: string, how: Break, times?: number) => void;
  /** How many calls have met their fault. */
  readonly broken: () => number;
  readonly close: () => Promise<void>;
}

const lateMs = 1000;

/** Stands between the app and its service, and breaks what it passes on. */
export async function startRelay(service: string): Promise<Relay> {
  const breaks: { readonly method: string; readonly how: Break }[] = [];
  let broken = 0;

  const server = createServer((request, response) => {
    const at = breaks.findIndex(({ method }) => request.url?.endsWith(`.${method}`));
    const how = at < 0 ? undefined : breaks.splice(at, 1)[0]!.how;
    if (how) broken += 1;
    if (how === "lost") {
      request.socket.destroy();
      return;
    }
    if (typeof how === "object") {
      response.writeHead(how.page, { "content-type": "text/html" }).end("<h1>Welcome to our Wi-Fi</h1>");
      return;
    }
    if (how === "late") setTimeout(() => passOn(request, response), lateMs);
    else passOn(request, response, how);
  });

  function passOn(request: IncomingMessage, response: ServerResponse, how?: Break): void {
    if (response.destroyed) return;
    const passedOn = ask(service + request.url, { method: request.method, headers: request.headers });
    request.pipe(passedOn);
    response.on("close", () => passedOn.destroy());
    passedOn.on("error", () => response.destroy());
    passedOn.on("response", (answer) => {
      answer.on("error", () => response.destroy());
      if (how === "answer lost") answer.resume().on("end", () => response.destroy());
      else if (how === "hanging") answer.resume();
      else {
        response.writeHead(answer.statusCode!, answer.headers);
        if (how === "ends inside a message")
          answer.once("data", (bytes: Buffer) => endInside(bytes, response));
        else answer.pipe(response);
      }
    });
  }
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));

  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    break: (method, how, times = 1) =>
      void breaks.push(...Array.from({ length: times }, () => ({ method, how }))),
    broken: () => broken,
    close: () => {
      const closed = new Promise<void>((resolve) => server.close(() => resolve()));
      server.closeAllConnections();
      return closed;
    },
  };
}

/** The connection ends as it should, so that only the message itself tells that something is missing. */
function endInside(bytes: Buffer, response: ServerResponse): void {
  response.end(bytes.subarray(0, -1));
}
