import { setTimeout as wait } from "node:timers/promises";
import type { Cloud } from "../cloud.ts";

/** How often the agent looks whether it may go on. */
const heldMs = 20;

/** Lets the agent stay where it is for as long as it is held there. */
export async function stayWhileHeld({ heldAt }: Cloud, place: string, signal: AbortSignal): Promise<void> {
  while (heldAt.has("*") || heldAt.has(place)) await wait(heldMs, undefined, { signal });
}
