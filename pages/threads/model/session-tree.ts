import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

type Leaf = Pick<Session, "id" | "parentSessionId">;

/** The root and every session whose parents lead to it. */
export function subtreeOf<Item extends Leaf>(list: readonly Item[], rootId: string): readonly Item[] {
  const parents = new Map(list.map(({ id, parentSessionId }) => [id, parentSessionId]));
  return list.filter(({ id }) => {
    let current: string | undefined = id;
    // Parents that run in a circle lead nowhere.
    for (let steps = 0; current && steps <= list.length; steps++) {
      if (current === rootId) return true;
      current = parents.get(current);
    }
    return false;
  });
}

/** Like `subtreeOf`, with a newer copy of the root than the list has. */
export function sessionsUnder<Item extends Leaf>(root: Item, list: readonly Item[]): readonly Item[] {
  return subtreeOf([root, ...list.filter(({ id }) => id !== root.id)], root.id);
}

/** The chat that a task was started from, however many tasks lie between; a chat's own is itself. */
export function chatOf<Item extends Leaf>(list: readonly Item[], sessionId: string): Item | undefined {
  const sessions = new Map(list.map((one) => [one.id, one]));
  let current = sessions.get(sessionId);
  // Parents that run in a circle lead nowhere.
  for (let steps = 0; current?.parentSessionId && steps <= list.length; steps++)
    current = sessions.get(current.parentSessionId);
  return current?.parentSessionId ? undefined : current;
}
