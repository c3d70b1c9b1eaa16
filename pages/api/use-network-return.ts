import { onlineManager } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";

/** Runs whenever the network is back, to try again what failed without it. Queries do so by themselves. */
export function useNetworkReturn(run: () => void): void {
  const tryAgain = useEffectEvent(run);
  useEffect(() => onNetworkReturn(() => tryAgain()), []);
}

/** Gives what ends it. */
export function onNetworkReturn(run: () => void): () => void {
  return onlineManager.subscribe((isOnline) => {
    if (isOnline) run();
  });
}
