import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { expect, onTestFinished, test } from "vitest";
import { abortableFetch } from "./abortable-fetch.ts";

setFlagsFromString("--expose-gc");
const collectGarbage = runInNewContext("gc") as () => void;

test("an answer that is still open ends with its signal, and so does its connection", async () => {
  const server = createServer((_, response) => void response.write("first")).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const connected = once(server, "connection");
  const reading = new AbortController();
  const { body } = await abortableFetch()(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, {
    redirect: "error",
    signal: reading.signal,
  });
  const reader = body!.getReader();
  await reader.read();
  const next = reader.read();
  for (let round = 0; round < 5; round++) {
    collectGarbage();
    await wait(10);
  }
  reading.abort();
  await expect(next).rejects.toThrow("aborted");
  const [connection] = await connected;
  if (!connection.destroyed) await once(connection, "close");
});
