import type { IncomingMessage, ServerResponse } from "node:http";

/** Answers one address that is not an RPC, or gives false when it isn't its own. */
export type Page = (request: PageRequest, response: ServerResponse) => Promise<boolean> | boolean;

export interface PageRequest {
  readonly method: string;
  readonly url: URL;
  readonly headers: IncomingMessage["headers"];
  readonly body: () => Promise<Buffer>;
}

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

/** A page of an outside service: a heading and a form with its content. */
export function dialogPage(title: string, content: string): string {
  return `<!doctype html><html lang="en"><meta charset="utf-8"><title>${escaped(title)}</title>
<meta http-equiv="content-security-policy" content="default-src 'none'; style-src 'unsafe-inline'">
<style>
:root { color-scheme: light dark; font: 15px system-ui }
form { display: grid; gap: 8px; max-width: 22em; margin: 15vh auto }
h1 { font-size: 20px }
button { padding: 10px 14px; text-align: left; font: inherit }
small { display: block; opacity: .6 }
</style>
<form method="post"><h1>${escaped(title)}</h1>${content}</form></html>`;
}

export function escaped(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}
