import { once } from "node:events";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, expect, test } from "vitest";
import { net } from "~/stand-ins/desktop/surfaces/system.ts";
import { systemFetch } from "./network.ts";

const service = "https://service.example";
let server: Server;
let origin: string;
/** Calls a server elsewhere, as the framework would. */
const call = systemFetch((address, options) =>
  net.fetch((address as string).replace(service, origin), options),
);

beforeEach(async () => {
  server = createServer((request, response) => {
    response.write("first", () => {
      if (request.url === "/cut") response.destroy();
    });
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterEach(() => {
  server.closeAllConnections();
  server.close();
});

test("a stream of the framework's ends with its signal", async () => {
  const reading = new AbortController();
  const { body } = await call(`${service}/stream`, { signal: reading.signal });
  const reader = body!.getReader();
  expect(Buffer.from((await reader.read()).value!).toString()).toBe("first");
  reading.abort(new Error("left"));
  await expect(reader.read()).rejects.toThrow("left");
});

test("what the framework's network does to a call is known for that", async () => {
  const cut = await call(`${service}/cut`);
  await expect(cut.text()).rejects.toBeInstanceOf(TypeError);
  server.closeAllConnections();
  server.close();
  await expect(call(`${service}/gone`)).rejects.toBeInstanceOf(TypeError);
});
