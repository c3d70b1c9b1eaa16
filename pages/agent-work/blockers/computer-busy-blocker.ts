import { connectMacWay, openComputersWay } from "~/pages/base/ways.ts";
import type { RunStop } from "./run-stop.ts";

/** Why work waits for a computer; `computer` is the name of the one it waits for, if it has one. */
export function computerBusyBlocker(computer = ""): RunStop {
  return computer
    ? {
        what: `${computer} isn’t free to run this.`,
        next: "It carries on once it is.",
        way: openComputersWay,
      }
    : {
        what: "No computer is free to run this.",
        next: "Connect a Mac and it carries on.",
        way: connectMacWay(),
      };
}
