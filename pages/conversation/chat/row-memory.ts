import type { RememberedRowOrder } from "~/pages/threads/log/row-order.ts";

/** How a session's rows were last shown. */
interface RememberedRows extends RememberedRowOrder {
  /** Every id that a task's run went by, with the name of its row. */
  readonly names: ReadonlyMap<string, string>;
}

const mostSessions = 50;
const remembered = new Map<string, RememberedRows>();

export function recallRows(sessionId: string): RememberedRows | undefined {
  return remembered.get(sessionId);
}

/** The session that was left longest ago goes first. */
export function rememberRows(sessionId: string, rows: RememberedRows): void {
  remembered.delete(sessionId);
  remembered.set(sessionId, rows);
  const [oldest] = remembered.keys();
  if (remembered.size > mostSessions && oldest !== undefined) remembered.delete(oldest);
}
