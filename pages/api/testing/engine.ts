import type { Transport } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-node";
import { pageMessages } from "~/packages/agreed/page-messages.ts";
import { serve } from "~/packages/engine/page-server.ts";
import { services } from "~/packages/engine/services.ts";

// Lets the pages' own clients reach a running service from a test. Import this before anything of the pages: they
// look for their engine as they load.

let service: Transport | undefined;

/** From now on, every call goes to this service, with the session of whoever signed in there. */
export function connectPage(origin: string, token: string): void {
  service = createConnectTransport({
    httpVersion: "1.1",
    baseUrl: `${origin}/api`,
    interceptors: [
      (next) => (request) => {
        request.header.set("authorization", `Bearer ${token}`);
        return next(request);
      },
    ],
  });
}

const running: Transport = {
  unary: (...call) => service!.unary(...call),
  stream: (...call) => service!.stream(...call),
};

Object.assign(window, {
  zumoDesktop: {
    platform: "darwin",
    connectEngine() {
      const { port1, port2 } = new MessageChannel();
      serve(port2, running, services);
      const message = {
        origin: location.origin,
        source: window,
        data: { type: pageMessages.port },
        ports: [port1],
      };
      const event = new Event("message");
      for (const [key, value] of Object.entries(message)) Object.defineProperty(event, key, { value });
      window.dispatchEvent(event);
    },
  },
});
