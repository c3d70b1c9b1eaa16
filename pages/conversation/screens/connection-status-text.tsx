import { useEffect, useState } from "react";
import type { ConnectionStatus } from "../chat/thread-view.tsx";

const labels: Readonly<Record<ConnectionStatus, string>> = {
  live: "Live",
  connecting: "Connecting…",
  reconnecting: "Reconnecting…",
  unavailable: "Unavailable",
};
const patienceMs = 800;

/** Tells how the connection is, when that takes a while or fails. */
export function ConnectionStatusText({ status }: { readonly status: ConnectionStatus }) {
  const [isLate, setLate] = useState(false);
  const isConnecting = status === "connecting";
  if (!isConnecting && isLate) setLate(false);
  useEffect(() => {
    if (!isConnecting) return undefined;
    const timer = setTimeout(() => setLate(true), patienceMs);
    return () => clearTimeout(timer);
  }, [isConnecting]);
  const isShown = isConnecting ? isLate : status !== "live";
  return isShown && labels[status];
}
