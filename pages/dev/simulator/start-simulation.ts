import type { Transport } from "@connectrpc/connect";
import { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { simulateServices } from "~/pages/api/simulated-services.ts";
import { takeOwnStorage } from "./own-storage.ts";
import { setSimulatedClock } from "./simulated-clock.ts";
import { simulationSettings } from "./simulation-settings.ts";
import { simulatedNowMs } from "./ui-states.ts";

/** Has this page play what its address or the developer's storage asks for, in place of the service. */
export async function startSimulation(): Promise<void> {
  const { state, mac } = simulationSettings();
  if (!state && !mac) return;
  const service = state ? await playInItsPresent(state) : undefined;
  const { simulatedMacFor } = await import("./simulated-mac.ts");
  simulateServices((called) => {
    const playedMac = called.typeName === LocalComputerService.typeName ? simulatedMacFor(mac) : undefined;
    return playedMac?.transport ?? service;
  });
}

async function playInItsPresent(state: string): Promise<Transport> {
  takeOwnStorage();
  // What is loaded after this takes its times from there.
  setSimulatedClock(simulatedNowMs);
  const { playState } = await import("./simulated-state.ts");
  return playState(state);
}
