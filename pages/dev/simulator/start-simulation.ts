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
  const wall = window.frameElement?.closest("main");
  if (wall) yieldTo(wall);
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

/** Among the other states, nothing in a page scrolls them, and no list of its holds back the wheel. */
function yieldTo(wall: Element): void {
  for (const [elements, name] of [
    [HTMLElement.prototype, "focus"],
    [Element.prototype, "scrollIntoView"],
  ] as const) {
    const show = Reflect.get(elements, name) as (...options: unknown[]) => void;
    Reflect.set(elements, name, function showInPlace(this: Element, ...options: unknown[]) {
      const { scrollTop } = wall;
      show.apply(this, options);
      wall.scrollTop = scrollTop;
    });
  }
  const styles = new CSSStyleSheet();
  styles.replaceSync("* { overscroll-behavior: auto !important; }");
  document.adoptedStyleSheets.push(styles);
}
