import { memo, type ReactElement, type ReactNode, useEffect, useMemo, useState } from "react";
import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { BlockedTurnAlert } from "~/pages/agent-work/blockers/blocked-turn-alert.tsx";
import { computerBusyBlocker } from "~/pages/agent-work/blockers/computer-busy-blocker.ts";
import { type DayStarts, dayStarts } from "~/pages/threads/log/day-starts.ts";
import { messageOf } from "~/pages/threads/log/entry-texts.ts";
import { joinCutMessages } from "~/pages/threads/log/joined-entries.ts";
import { keepRowOrder, type PlacedRow } from "~/pages/threads/log/row-order.ts";
import { turnComputerName } from "~/pages/threads/model/turn-computer-name.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { DayDivider } from "../rows/day-divider.tsx";
import { dayLabelText } from "../rows/day-label.ts";
import { EntryRow } from "../rows/entry-row.tsx";
import { ParentMessage } from "../rows/parent-message.tsx";
import { PlainRow } from "../rows/plain-row.tsx";
import { RowSection } from "../rows/row-section.tsx";
import { StatusLine } from "../rows/status-line.tsx";
import { StreamingReply } from "../rows/streaming-reply.tsx";
import { SuggestedReplies } from "../rows/suggested-replies.tsx";
import { useToday } from "../rows/use-today.ts";
import { LoggedUserMessage } from "../rows/user-message.tsx";
import { type ChatTasks, useTaskRows } from "../tasks/use-task-rows.tsx";
import { recallRows, rememberRows } from "./row-memory.ts";
import { SeenEntries } from "./seen-entries.ts";
import { UnloggedRow } from "./unlogged-row.tsx";
import type { Chat } from "./use-chat.ts";

interface ThreadRow extends PlacedRow {
  /** What stays readable when the row can't be drawn. */
  readonly text?: string | undefined;
  /** What the divider above it says, if a day begins with it. */
  readonly day?: string | undefined;
  readonly content: ReactElement<object>;
}

type RowActions = Pick<ChatTasks, "unfolded" | "onReply" | "onAnswer">;

/** The rows of a chat in their order: its log, what is being written, what the person sent, and what goes on. */
export function useThreadRows(chat: Chat, actions: RowActions): readonly ReactNode[] {
  const { session, thread, facts, shown, taskLog } = chat;
  const { entries, earlier } = thread;
  const today = useToday();
  const [seen] = useState(() => new SeenEntries());
  seen.look(thread, shown);
  const joined = useMemo(() => joinCutMessages(taskLog ? [] : entries), [taskLog, entries]);
  const days = useMemo(
    () => dayStarts(joined, facts.blocks.of, earlier.more),
    [joined, facts.blocks, earlier.more],
  );
  const remembered = recallRows(session.id);
  const tasks = useTaskRows({
    ...actions,
    sessions: chat.tree,
    workspaceId: chat.workspaceId,
    entries,
    index: facts.tasks,
    ready: thread.loaded,
    hasUnlogged: chat.sending.unlogged.length > 0,
    busyTurnId: isTurnBusy(session.turn) ? session.turn?.id : undefined,
    names: remembered?.names ?? noNames,
    isSettled: (entry) => seen.has(entry),
    isNew: (seq) => seen.isBefore(seq),
  });
  const own = useEntryRows(chat, { joined, days, today, seen });
  const logged = shown && !taskLog ? withOthers(own, chat, { joined, seen, tasks }) : [];
  const rows = keepRowOrder(
    [
      ...logged,
      ...streamingRows(chat),
      ...failureRows(chat),
      ...unloggedRows(chat, days, today),
      ...(thread.shown ? [statusRow(chat)] : []),
      ...(shown && !taskLog ? tasks.running(new Set(logged.map(({ id }) => id))) : []),
    ],
    remembered,
  );
  useEffect(() => {
    if (!shown) return;
    const floor = rows.reduce<bigint | undefined>(
      (least, { seq }) => (seq !== undefined && (least === undefined || seq < least) ? seq : least),
      undefined,
    );
    rememberRows(session.id, { ids: rows.map(({ id }) => id), floor, names: tasks.names });
  });
  return sectionsOf(rows).map((section) => <ThreadSection key={section.key} rows={section.rows} />);
}

/** There may be thousands of rows, and most of what changes in a chat is about its last few. */
const ThreadSection = memo(
  function ThreadSection({ rows }: { readonly rows: readonly ThreadRow[] }) {
    return (
      <RowSection>
        {rows.map(({ id, seq, text, day, content }) => (
          <DrawnApart key={id} item={`${seq} ${text}`} instead={<PlainRow text={text} />}>
            {day !== undefined && <DayDivider label={day} />}
            {content}
          </DrawnApart>
        ))}
      </RowSection>
    );
  },
  (before, { rows }) =>
    rows.length === before.rows.length && rows.every((row, index) => isSameRow(row, before.rows[index]!)),
);

/** Whether drawing it would give the same again. */
function isSameRow(one: ThreadRow, other: ThreadRow): boolean {
  if (one === other) return true;
  return (
    one.id === other.id &&
    one.seq === other.seq &&
    one.text === other.text &&
    one.day === other.day &&
    one.content.type === other.content.type &&
    hasSameValues(one.content.props, other.content.props)
  );
}

function hasSameValues<Values extends object>(one: Values, other: Values): boolean {
  const names = Object.keys(one) as (keyof Values)[];
  return names.length === Object.keys(other).length && names.every((name) => one[name] === other[name]);
}

interface Section {
  readonly key: string;
  readonly rows: readonly ThreadRow[];
}

/** Entries to a section, at least. */
const sectionLength = 64n;

/**
 * Puts the rows into sections that keep their rows while the log grows at either end. A section begins with a message
 * of the person's: its distance from what is above it never changes.
 */
function sectionsOf(rows: readonly ThreadRow[]): readonly Section[] {
  const sections: { readonly key: string; readonly number: bigint; readonly rows: ThreadRow[] }[] = [];
  rows.forEach((row, index) => {
    const last = sections.at(-1);
    const number = (row.seq ?? 0n) / sectionLength;
    const isStart =
      isPersons(row) && !isPersons(rows[index - 1]) && last !== undefined && number > last.number;
    if (!last || isStart) sections.push({ key: `section ${number}`, number, rows: [row] });
    else last.rows.push(row);
  });
  return sections;
}

function isPersons(row: ThreadRow | undefined): boolean {
  return row !== undefined && row.id.startsWith("u-");
}

const noNames: ReadonlyMap<string, string> = new Map();

interface Log {
  readonly joined: readonly Entry[];
  readonly days: DayStarts;
  readonly today: string;
  readonly seen: SeenEntries;
}

/** One row for each entry. They stay the same ones while nothing about the log changes. */
function useEntryRows(chat: Chat, { joined, days, today, seen }: Log): readonly ThreadRow[] {
  const { session, facts, name } = chat;
  const { blocks, thoughts } = facts;
  const { logged } = facts.calls;
  const { messageId: newestId, receipt } = chat.receipt ?? {};
  const busyTurn = isTurnBusy(session.turn) ? session.turn?.id : undefined;
  const isShared = session.spaceId !== "";
  return useMemo(
    () =>
      joined.map((entry): ThreadRow => {
        const { seq, body, turnId } = entry;
        const day = days.days.get(seq);
        const message = messageOf(entry);
        const row = { seq, text: message?.text, day: day && dayLabelText(day, today) };
        if (message?.role === "user") {
          const { messageId } = message;
          const content = (
            <LoggedUserMessage
              message={message}
              receipt={newestId === messageId ? receipt : undefined}
              joined={turnId === busyTurn ? blocks.read.get(seq) : undefined}
              isShared={isShared}
            />
          );
          return { ...row, id: `u-${messageId}`, content };
        }
        if (message?.role === "parent") {
          const content = <ParentMessage messageId={message.messageId} text={message.text} />;
          return { ...row, id: `u-${message.messageId}`, content };
        }
        const block = blocks.of.get(seq) ?? "";
        const span = thoughts.get(block);
        const content = (
          <EntryRow
            entry={entry}
            block={block}
            first={span?.first === seq ? span.call : undefined}
            name={name}
            settled={seen.has(entry)}
            call={body.case === "toolResult" ? logged.get(body.value.callId) : undefined}
          />
        );
        return { ...row, id: message ? `a-${message.messageId}` : String(seq), content };
      }),
    [joined, days, today, seen, blocks, thoughts, logged, newestId, receipt, busyTurn, isShared, name],
  );
}

/** The rows of the entries, with those of tasks and of suggested replies under them. */
function withOthers(
  own: readonly ThreadRow[],
  { thread: { entries }, sending, facts }: Chat,
  log: Pick<Log, "joined" | "seen"> & { readonly tasks: ReturnType<typeof useTaskRows> },
): readonly ThreadRow[] {
  const offer = sending.replyTo(facts.calls.offer);
  let next = 0;
  return log.joined.flatMap((entry, index) => {
    const row = own[index]!;
    // A message that was cut has several entries, and the joined one has the number of the last: tasks may belong to
    // any.
    const from = next;
    while (next < entries.length && entries[next]!.seq <= entry.seq) next++;
    const tasks = entries.slice(from, next).flatMap((one) => log.tasks.at(one));
    if (!offer || offer.under !== messageOf(entry)?.messageId) return [row, ...tasks];
    const content = <SuggestedReplies appear={!log.seen.has(entry)} />;
    return [row, ...tasks, { id: `offer-${row.id}`, seq: entry.seq, content }];
  });
}

function streamingRows({ workspaceId, session, name, thread: { streaming } }: Chat): readonly ThreadRow[] {
  return streaming.map(({ messageId }) => ({
    id: `a-${messageId}`,
    content: (
      <StreamingReply name={name} workspaceId={workspaceId} sessionId={session.id} messageId={messageId} />
    ),
  }));
}

function failureRows(chat: Chat): readonly ThreadRow[] {
  const { session, thread, name, shown, taskLog } = chat;
  const { turn } = session;
  if (!shown || taskLog || turn?.outcome !== "failed" || thread.view?.submissions.length) return [];
  const content = <BlockedTurnAlert code={turn.failureCode} name={name} />;
  return [{ id: `failure-${turn.id}`, content }];
}

/** What the person sent and the log doesn't have: first what the agent reads next, then the queue. */
function unloggedRows(chat: Chat, { last }: DayStarts, today: string): readonly ThreadRow[] {
  const { unlogged } = chat.sending;
  const direct = unlogged.filter(({ queued }) => !queued);
  const queue = unlogged.filter(({ queued }) => queued);
  const isNewDay = !chat.taskLog && last !== "" && last !== today;
  return [...direct, ...queue].map((message, index) => ({
    id: `u-${message.requestId}`,
    waits: true,
    text: message.text,
    day: index === 0 && isNewDay ? "Today" : undefined,
    content: <UnloggedRow chat={chat} message={message} />,
  }));
}

function statusRow({ session, sending, facts, status, waits }: Chat): ThreadRow {
  return {
    id: `activity-${session.turn?.id ?? ""}`,
    waits: true,
    content: (
      <StatusLine
        status={status}
        live={(facts.calls.live || sending.sending) && !sending.stopping}
        sent={sending.sending}
        // That it is about to begin, and what it waits for, but not its every step.
        heard={!facts.calls.live}
        way={waits.has(session.id) ? computerBusyBlocker(turnComputerName(session)).way : undefined}
      />
    ),
  };
}
