import { useQuery } from "@tanstack/react-query";
import { useLocation } from "@tanstack/react-router";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { pushTo } from "~/pages/base/group-by.ts";
import { useMainSessionQuery } from "~/pages/threads/data/session-queries.ts";
import { isTurnActive, waitingOnOf } from "~/pages/threads/model/turns.ts";
import { useThreads } from "~/pages/threads/threads.ts";

export type TaskSidebarState = "needs" | "working" | "queued" | "done" | "stopped" | "failed";

export const taskStateLabels: Readonly<Record<TaskSidebarState, string>> = {
  needs: "Needs you",
  working: "Working",
  queued: "Waiting",
  done: "Done",
  stopped: "Stopped",
  failed: "Couldn’t finish",
};

export interface TaskItem {
  readonly id: string;
  readonly title: string;
  readonly state: TaskSidebarState;
  /** When the task was made, in seconds. */
  readonly at: number;
}

/** "main" for the bot's own chat, else the id of a Space. */
type Place = string;

export const mainPlace: Place = "main";

const queueWaits: ReadonlySet<string> = new Set(["queued", "computer", "capacity"]);
const listedStates: ReadonlySet<TaskSidebarState> = new Set<TaskSidebarState>(["needs", "working", "queued"]);

export function taskSidebarState(session: Pick<Session, "needsAttention" | "turn">): TaskSidebarState {
  const { needsAttention, turn } = session;
  if (needsAttention) return "needs";
  if (turn?.state === "terminal") {
    if (turn.outcome === "completed") return "done";
    return turn.outcome === "aborted" ? "stopped" : "failed";
  }
  if (!turn || turn.state === "queued" || queueWaits.has(waitingOnOf(session))) return "queued";
  return "working";
}

/** What the sidebar needs of a workspace's sessions, found in one pass however many there are. */
interface TaskIndex {
  readonly byParent: ReadonlyMap<string, readonly TaskItem[]>;
  readonly bySpace: ReadonlyMap<string, readonly TaskItem[]>;
  /** The places whose own chat has a turn under way. */
  readonly activeChats: ReadonlySet<Place>;
}

const indexes = new WeakMap<readonly Session[], TaskIndex>();

/** Every entry of the sidebar reads the same index of a list. */
export function taskIndexOf(sessions: readonly Session[]): TaskIndex {
  const known = indexes.get(sessions);
  if (known) return known;
  const byParent = new Map<string, TaskItem[]>();
  const bySpace = new Map<string, TaskItem[]>();
  const activeChats = new Set<Place>();
  for (const session of sessions) {
    if (session.main) {
      if (isTurnActive(session.turn?.state)) activeChats.add(session.spaceId || mainPlace);
      continue;
    }
    const item = taskItem(session);
    if (!listedStates.has(item.state)) continue;
    if (session.parentSessionId) pushTo(byParent, session.parentSessionId, item);
    if (session.spaceId && session.depth === 1) pushTo(bySpace, session.spaceId, item);
  }
  for (const items of [...byParent.values(), ...bySpace.values()]) items.sort(mostUrgentFirst);
  const index = { byParent, bySpace, activeChats };
  indexes.set(sessions, index);
  return index;
}

function taskItem(session: Session): TaskItem {
  return {
    id: session.id,
    title: session.title || "Task",
    state: taskSidebarState(session),
    at: Number(session.createdAt?.seconds ?? 0n),
  };
}

function mostUrgentFirst(one: TaskItem, other: TaskItem): number {
  return Number(other.state === "needs") - Number(one.state === "needs") || other.at - one.at;
}

const noTasks: readonly TaskItem[] = [];

/** What the bot is doing for the person outside any Space. */
export function useMainChatTasks(workspaceId: string): readonly TaskItem[] {
  const { threads } = useThreads(workspaceId);
  const { data: mainId = "" } = useQuery({ ...useMainSessionQuery(workspaceId), select: ({ id }) => id });
  return taskIndexOf(threads).byParent.get(mainId) ?? noTasks;
}

export function useSpaceTasks(workspaceId: string, spaceId: string): readonly TaskItem[] {
  const { threads } = useThreads(workspaceId);
  return taskIndexOf(threads).bySpace.get(spaceId) ?? noTasks;
}

/** The conversation on screen; nothing away from the home page. */
export function useCurrentPlace(): Place | undefined {
  return useLocation({
    select: ({ pathname, search }) => (pathname === "/" ? search.space || mainPlace : undefined),
  });
}

/** The bot is at it there: the person looks on, a task runs, or the chat itself has a turn under way. */
export function useIsPlaceBusy(workspaceId: string, place: Place, items: readonly TaskItem[]): boolean {
  const { threads } = useThreads(workspaceId);
  const isCurrent = useCurrentPlace() === place;
  return (
    isCurrent || items.some(({ state }) => state === "working") || taskIndexOf(threads).activeChats.has(place)
  );
}
