import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** Logs only grow, so a longer log goes on with the set of the shorter one. */
const idsOfLogs = new WeakMap<readonly Entry[], Set<string>>();

/** The ids of all messages in a log, found without reading the log again after it grew. */
export function loggedMessageIds(log: readonly Entry[]): ReadonlySet<string> {
  const known = idsOfLogs.get(log);
  if (known) return known;
  const ids = new Set<string>();
  addIds(ids, log);
  idsOfLogs.set(log, ids);
  return ids;
}

/** Whatever is sent from now on comes after it in the log. */
export function lastSeq(log: readonly Entry[]): number | undefined {
  const last = log.at(-1);
  return last && Number(last.seq);
}

/** Puts entries after or before a log. */
export function extendLog(
  log: readonly Entry[],
  added: readonly Entry[],
  side: "after" | "before",
): readonly Entry[] {
  if (!added.length) return log;
  // Chats that nobody has read yet share one empty log.
  const ids = log.length > 0 ? (loggedMessageIds(log) as Set<string>) : new Set<string>();
  addIds(ids, added);
  const longer = side === "after" ? [...log, ...added] : [...added, ...log];
  idsOfLogs.set(longer, ids);
  return longer;
}

function addIds(ids: Set<string>, entries: readonly Entry[]): void {
  for (const { body } of entries)
    if (body.case === "message" && body.value.messageId) ids.add(body.value.messageId);
}
