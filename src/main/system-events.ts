import { app, powerMonitor } from "electron";
import { wakeNotice } from "./surfaces/wake.ts";

/**
 * Takes the links that the system hands over, of which the first may come before the app is ready. They wait until
 * somebody takes them.
 */
export function openedLinks(): (take: (link: string) => void) => void {
  const early: string[] = [];
  let taken = (link: string): void => void early.push(link);
  app.on("open-url", (event, link) => {
    event.preventDefault();
    taken(link);
  });
  return (take) => {
    taken = take;
    early.forEach(take);
  };
}

interface SystemActions {
  /** The app was started once more. */
  readonly startedAgain: () => void;
  /** Its icon was pressed. */
  readonly activated: () => void;
  readonly quitting: () => void;
  readonly woke: () => void;
}

/** What happens to the app from outside while it runs. */
export function followSystem({ startedAgain, activated, quitting, woke }: SystemActions): void {
  app.on("second-instance", startedAgain);
  app.on("activate", activated);
  app.on("before-quit", quitting);
  const notice = wakeNotice(woke);
  powerMonitor.on("resume", notice);
  powerMonitor.on("unlock-screen", notice);
}
