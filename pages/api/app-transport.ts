import { requestEnginePort } from "~/pages/platform/adapter.ts";
import { watchSignIns } from "~/pages/platform/media.ts";
import { watchApiErrors } from "./outage.ts";
import { enginePortTransport, type PageTransport } from "./port-transport.ts";
import { repeatIdempotent } from "./repeat.ts";
import { orSimulated } from "./simulated-services.ts";
import { measured } from "./trace.ts";

/** The page's one way to the API and to the engine's own services. */
export const appTransport = watchApiErrors(
  repeatIdempotent(__DEVELOPER_PAGES__ ? orSimulated(engine()) : engine()),
);

/** Fetches the engine's port as the page starts, before its first call needs it. */
export function startEngineConnection(): void {
  appTransport.start();
}

function engine(): PageTransport {
  return enginePortTransport(async () => {
    const start = performance.now();
    const port = await requestEnginePort();
    measured("enginePort", start, performance.now());
    // First on the port, so that pictures of the last account are dropped before a sign-in's caller hears of it.
    watchSignIns(port);
    return port;
  });
}
