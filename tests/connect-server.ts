import { once } from "node:events";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import type { ConnectRouter } from "@connectrpc/connect";
import { connectNodeAdapter } from "@connectrpc/connect-node";

/** A Connect server on a free port, under "/api" as the real one. */
export async function connectServer(
  routes: (router: ConnectRouter) => void,
  onRequest: (request: IncomingMessage) => void = () => {},
) {
  const answer = connectNodeAdapter({ routes, requestPathPrefix: "/api" });
  const server = createServer((request, response) => {
    onRequest(request);
    answer(request, response);
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: async () => {
      server.closeAllConnections();
      await new Promise((resolve) => {
        server.close(resolve);
      });
    },
  };
}
