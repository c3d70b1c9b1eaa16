import type { PowerMonitor } from "electron";
import { Surface } from "../surface.ts";

type IdleState = ReturnType<PowerMonitor["getSystemIdleState"]>;

/** Tests set the idle state and emit "suspend", "resume", "lock-screen" and "unlock-screen". */
class Monitor extends Surface implements Pick<PowerMonitor, "getSystemIdleState" | "getSystemIdleTime"> {
  idleState: IdleState = "active";

  getSystemIdleState(): IdleState {
    return this.idleState;
  }

  getSystemIdleTime(): number {
    return 0;
  }

  isOnBatteryPower(): boolean {
    return false;
  }
}

export const powerMonitor = new Monitor("powerMonitor");
