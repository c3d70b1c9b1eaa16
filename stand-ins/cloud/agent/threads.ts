import { randomUUID } from "node:crypto";
import { mkdirSync, readdirSync } from "node:fs";
import { join } from "node:path";
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs, timestampMs } from "@bufbuild/protobuf/wkt";
import {
  type Delta,
  DeltaSchema,
  type Entry,
  type EntrySchema,
  type PresentedUi,
  type Session,
  SessionSchema,
  type Turn,
  type View,
  ViewSchema,
  type WatchSessionResponseSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Changes } from "../changes.ts";
import { saveSoon } from "../save-soon.ts";
import { logFile, readThread, writeThread } from "./thread-files.ts";
import { openThreadLog } from "./thread-log.ts";
import type { Thread } from "./thread.ts";

export type WatchMessage = MessageInitShape<typeof WatchSessionResponseSchema>;
/** What a follower gets; nothing when its connection breaks. */
type Follower = (message: WatchMessage | undefined) => void;
type EntryBody = MessageInitShape<typeof EntrySchema>["body"];

export interface Threads {
  readonly all: () => readonly Thread[];
  readonly find: (id: string) => Thread | undefined;
  readonly tasksOf: (thread: Thread) => readonly Thread[];
  /** The newest place in the lists of sessions. */
  readonly lastChange: () => bigint;
  readonly add: (
    place: Pick<Thread, "workspaceId" | "personId"> & Partial<Pick<Thread, "job">>,
    session: Omit<MessageInitShape<typeof SessionSchema>, "$typeName">,
  ) => Thread;
  /** Changes what followers see of a thread. */
  readonly update: (thread: Thread, change: Partial<View>) => void;
  readonly updateSession: (thread: Thread, change: Partial<Session>) => void;
  readonly updateTurn: (thread: Thread, change: Partial<Turn>) => void;
  readonly append: (thread: Thread, body: EntryBody) => Entry;
  /** Tells followers of a piece that is being written. A lost one reaches only those who join later. */
  readonly write: (
    thread: Thread,
    delta: Omit<MessageInitShape<typeof DeltaSchema>, "$typeName">,
    isLost?: boolean,
  ) => void;
  readonly changed: (thread: Thread) => void;
  /** Hands everything that happens from now on to a follower; gives the way to leave. */
  readonly follow: (thread: Thread, follower: Follower) => () => void;
  /** Breaks the connections of everybody who follows a thread. */
  readonly interrupt: (thread: Thread) => void;
  /** What was written of messages that aren't logged yet, and which calls run. */
  readonly unlogged: (thread: Thread) => readonly Delta[];
  readonly wholeView: (thread: Thread) => View;
  readonly close: () => void;
}

export function threadTopic(thread: Thread): string {
  return `thread:${thread.id}`;
}

export function sessionsTopic(workspaceId: string): string {
  return `sessions:${workspaceId}`;
}

/** Opens the threads kept in a folder. */
export function openThreads(data: string, changes: Changes, now: () => number): Threads {
  const folder = join(data, "threads");
  mkdirSync(folder, { recursive: true });
  const threads = new Map<string, Thread>();
  const tasks = new Map<string, Thread[]>();
  const followers = new Map<Thread, Set<Follower>>();
  const unlogged = new Map<Thread, readonly Delta[]>();
  const unsaved = new Set<Thread>();
  let lastChange = 0n;

  const keep = (thread: Thread): Thread => {
    threads.set(thread.id, thread);
    const { parentSessionId, change } = thread.view.session;
    if (parentSessionId) tasks.set(parentSessionId, [...(tasks.get(parentSessionId) ?? []), thread]);
    if (change > lastChange) lastChange = change;
    return thread;
  };
  for (const name of readdirSync(folder))
    if (name.endsWith(".json")) keep(readThread(folder, name.slice(0, -".json".length)));

  const saving = saveSoon(() => {
    for (const thread of unsaved) writeThread(folder, thread);
    unsaved.clear();
  });
  const changed = (thread: Thread) => {
    unsaved.add(thread);
    saving.changed();
  };
  const tell = (thread: Thread, message: () => WatchMessage) => {
    const listening = followers.get(thread);
    if (!listening) return;
    const said = message();
    for (const follower of listening) follower(said);
  };
  const withTasks = (thread: Thread): readonly Thread[] => [
    thread,
    ...(tasks.get(thread.id) ?? []).flatMap(withTasks),
  ];
  const wholeView = (thread: Thread): View => {
    const all = withTasks(thread).map((one) => one.view);
    return {
      ...thread.view,
      presentedUis: all
        .flatMap((view) => view.presentedUis)
        .toSorted((one, other) => presentedMs(one) - presentedMs(other)),
      questions: all.flatMap((view) => view.questions),
      approvals: all.flatMap((view) => view.approvals),
      closedQuestions: all.flatMap((view) => view.closedQuestions),
      closedApprovals: all.flatMap((view) => view.closedApprovals),
      closedUis: all.flatMap((view) => view.closedUis),
    };
  };
  const update = (thread: Thread, change: Partial<View>) => {
    thread.view = { ...thread.view, ...change, session: change.session ?? thread.view.session };
    changed(thread);
    // What a task asks shows in the chats above it.
    for (
      let shown: Thread | undefined = thread;
      shown;
      shown = threads.get(shown.view.session.parentSessionId)
    ) {
      const { id } = shown;
      tell(shown, () => ({ body: { case: "view", value: wholeView(threads.get(id)!) } }));
      changes.announce(threadTopic(shown));
    }
  };
  const updateSession = (thread: Thread, change: Partial<Session>) => {
    lastChange += 1n;
    update(thread, { session: { ...thread.view.session, ...change, change: lastChange } });
    changes.announce(sessionsTopic(thread.workspaceId));
  };

  return {
    all: () => [...threads.values()],
    find: (id) => threads.get(id),
    tasksOf: (thread) => tasks.get(thread.id) ?? [],
    lastChange: () => lastChange,
    add: (place, init) => {
      const id = randomUUID();
      lastChange += 1n;
      const session = create(SessionSchema, {
        createdAt: timestampFromMs(now()),
        ...init,
        id,
        change: lastChange,
      });
      const thread = keep({
        id,
        workspaceId: place.workspaceId,
        personId: place.personId,
        job: place.job ?? "",
        log: openThreadLog(logFile(folder, id)),
        requestIds: new Set(),
        view: { ...create(ViewSchema), session },
        run: undefined,
        speakerId: "",
        openFile: "",
        allowed: [],
        offer: undefined,
        processes: new Map(),
      });
      changed(thread);
      changes.announce(sessionsTopic(thread.workspaceId));
      return thread;
    },
    update,
    updateSession,
    updateTurn: (thread, change) => {
      const { turn } = thread.view.session;
      if (change.state === "terminal") unlogged.delete(thread);
      if (turn) updateSession(thread, { turn: { ...turn, ...change } });
    },
    append: (thread, body) => {
      const entry = thread.log.append({
        turnId: thread.view.session.turn?.id ?? "",
        createdAt: timestampFromMs(now()),
        body,
      });
      if (entry.body.case === "message") {
        const { messageId } = entry.body.value;
        const left = unlogged.get(thread)?.filter((delta) => delta.messageId !== messageId);
        unlogged.set(thread, left ?? []);
      }
      changed(thread);
      tell(thread, () => ({
        body: { case: "entries", value: { entries: [entry], nextSeq: entry.seq, caughtUp: true } },
      }));
      changes.announce(threadTopic(thread));
      return entry;
    },
    write: (thread, init, isLost = false) => {
      const delta = create(DeltaSchema, { ...init, turnId: thread.view.session.turn?.id });
      const known = unlogged.get(thread) ?? [];
      // A new attempt, and the end of a call, take the place of what was told before.
      const left = known.filter((one) =>
        delta.kind === "tool"
          ? one.callId !== delta.callId || one.kind !== "tool"
          : one.messageId !== delta.messageId || one.attempt === delta.attempt,
      );
      const isOver = delta.kind === "tool" && delta.activity !== "started";
      unlogged.set(thread, isOver ? left : [...left, delta]);
      if (isLost) return;
      tell(thread, () => ({ body: { case: "delta", value: delta } }));
      changes.announce(threadTopic(thread));
    },
    changed,
    follow: (thread, follower) => {
      const listening = followers.get(thread) ?? new Set();
      followers.set(thread, listening.add(follower));
      return () => {
        listening.delete(follower);
        if (listening.size === 0) followers.delete(thread);
      };
    },
    interrupt: (thread) => {
      for (const follower of followers.get(thread) ?? []) follower(undefined);
      changes.announce(threadTopic(thread));
    },
    unlogged: (thread) => unlogged.get(thread) ?? [],
    wholeView,
    close: saving.close,
  };
}

function presentedMs({ presentedAt }: PresentedUi): number {
  return presentedAt ? timestampMs(presentedAt) : 0;
}
