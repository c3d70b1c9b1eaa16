import type { IncomingMessage, ServerResponse } from "node:http";

/** Answers one address that is not an RPC, or gives false when it isn't its own. */
export type Page = (request: PageRequest, response: ServerResponse) => Promise<boolean> | boolean;

export type PageRequest = {
  readonly method: string;
  readonly url: URL;
  readonly headers: IncomingMessage["headers"];
  readonly body: () => Promise<Buffer>;
};

export function send(
  response: ServerResponse,
  status: number,
  type: string,
  body: string | Uint8Array,
  headers: Readonly<Record<string, string>> = {},
): true {
  response.writeHead(status, {
    "content-type": type.startsWith("text/") ? `${type}; charset=utf-8` : type,
    "content-length": Buffer.byteLength(body),
    ...headers,
  });
  response.end(body);
  return true;
}
