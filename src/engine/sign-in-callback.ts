import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

interface SignInCallback {
  /** Where the browser brings its answer. */
  readonly redirectUri: string;
  /** Settles as the handling of the browser's answer does, or fails when the attempt is given up. */
  readonly answered: Promise<void>;
  close(): void;
}

/**
 * Waits on this computer for the one request that a browser makes at the end of a sign-in.
 * The browser is told whether `handle` succeeded.
 */
export async function listenForCallback(
  path: string,
  handle: (query: URLSearchParams) => Promise<void>,
  attempt: AbortSignal,
): Promise<SignInCallback> {
  const server = createServer();
  const answered = new Promise<void>((resolve, reject) => {
    attempt.addEventListener("abort", () => reject(attempt.reason), { once: true });
    let isAnswered = false;
    server.on("request", (request, response) => {
      const [asked, query] = (request.url ?? "").split("?", 2);
      if (isAnswered || attempt.aborted || request.method !== "GET" || asked !== path) {
        response.writeHead(404, { Connection: "close" }).end();
        return;
      }
      isAnswered = true;
      const show = (status: number, heading: string, sentence: string): void => {
        response.writeHead(status, headers).end(resultPage(heading, sentence));
      };
      handle(new URLSearchParams(query)).then(
        () => {
          show(200, "You’re signed in", "Go back to Zumo. You can close this tab.");
          resolve();
        },
        (error: unknown) => {
          show(400, "Sign-in didn’t finish", "Go back to Zumo to try again. You can close this tab.");
          reject(error);
        },
      );
    });
  });
  // Whoever asked for this may have failed before waiting for it.
  answered.catch(() => {});

  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  return { redirectUri: `http://127.0.0.1:${port}${path}`, answered, close: () => server.close() };
}

const headers = {
  "Content-Type": "text/html; charset=utf-8",
  "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'",
  "Cache-Control": "no-store",
  Connection: "close",
};

function resultPage(heading: string, sentence: string): string {
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Zumo</title>
<style>
:root { color-scheme: light dark; }
body { max-width: 28em; margin: 20vh auto 0; padding: 0 1em; font: 15px system-ui; color: #111; }
h1 { font-size: 20px; }
@media (prefers-color-scheme: dark) { body { background: #0c0c0c; color: #eee; } }
</style>
<h1>${heading}</h1>
<p>${sentence}</p>
</html>
`;
}
