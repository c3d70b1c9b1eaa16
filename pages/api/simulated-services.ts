import type { DescService } from "@bufbuild/protobuf";
import type { Transport } from "@connectrpc/connect";
import type { PageTransport } from "./port-transport.ts";

type Simulation = (service: DescService) => Transport | undefined;

let simulation: Simulation = () => undefined;

/** From now on, the services for which `find` gives a transport are played by it. */
export function simulateServices(find: Simulation): void {
  simulation = find;
}

/** The transport of builds with developer pages, in which a service may be played instead of called. */
export function orSimulated(engine: PageTransport): PageTransport {
  return {
    start: () => engine.start(),
    unary: (method, ...call) => (simulation(method.parent) ?? engine).unary(method, ...call),
    stream: (method, ...call) => (simulation(method.parent) ?? engine).stream(method, ...call),
  };
}
