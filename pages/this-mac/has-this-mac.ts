import { simulatorFlag } from "~/pages/base/simulator-flag.ts";
import { isDesktopApp } from "~/pages/platform/surface.ts";

/** The page runs in the app of a Mac that can be one of the person's computers. */
export function useHasThisMac(): boolean {
  return isDesktopApp() || simulatorFlag();
}
