import { useSyncExternalStore } from "react";

/** Whether the visitor reads this on an iPhone or iPad, as soon as the page is live. */
export function useIosDevice(): boolean {
  return useSyncExternalStore(neverChanges, isThisIos, () => false);
}

const neverChanges = () => () => {};
const isThisIos = () => isIosDevice(navigator);

/** An iPad may call itself a Mac; no Mac has a touch screen. */
export function isIosDevice({
  userAgent,
  platform,
  maxTouchPoints,
}: Pick<Navigator, "userAgent" | "platform" | "maxTouchPoints">): boolean {
  return /iphone|ipad|ipod/i.test(userAgent) || (platform === "MacIntel" && maxTouchPoints > 1);
}
