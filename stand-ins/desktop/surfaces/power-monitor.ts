import type { PowerMonitor } from "electron";
import { Surface } from "../surface.ts";

type IdleState = ReturnType<PowerMonitor["getSystemIdleState"]>;

/** Tests set the idle state and emit "suspend", "resume", "lock-screen" and "unlock-screen". */
class Monitor extends Surface implements Pick<PowerMonitor, "getSystemIdleState"> {
  idleState: IdleState = "active";

  getSystemIdleState(): IdleState {
    return this.idleState;
  }
}

export const powerMonitor = new Monitor("powerMonitor");
