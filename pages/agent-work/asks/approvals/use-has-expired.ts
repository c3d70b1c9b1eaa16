import { useState } from "react";
import { useDeadline } from "~/pages/base/use-deadline.ts";

/** By the service's clock it has surely passed then. */
const graceMs = 50;

/** Whether the time has come, in milliseconds since the epoch; never without one. */
export function useHasExpired(at: number | undefined): boolean {
  const [passed, setPassed] = useState<number>();
  useDeadline(at === undefined ? undefined : at + graceMs, () => setPassed(at));
  return at !== undefined && passed === at;
}
