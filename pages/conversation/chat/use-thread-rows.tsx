import { type ReactNode, useEffect, useMemo, useState } from "react";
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
import { PlainText } from "~/pages/ui/plain-text.tsx";
import { DayDivider } from "../rows/day-divider.tsx";
import { dayLabelText } from "../rows/day-label.ts";
import { EntryRow } from "../rows/entry-row.tsx";
import { ParentMessage } from "../rows/parent-message.tsx";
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
  readonly content: ReactNode;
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
  const logged = shown && !taskLog ? entryRows(chat, { joined, days, today, seen, tasks }) : [];
  const rows = keepRowOrder(
    [
      ...logged,
      ...streamingRows(chat),
      ...failureRows(chat),
      ...unloggedRows(chat, days, today),
      statusRow(chat),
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
  return sectionsOf(rows).map(({ key, rows: own }) => (
    <RowSection key={key}>
      {own.map(({ id, seq, text, content }) => (
        <DrawnApart
          key={id}
          item={`${seq} ${text}`}
          instead={<PlainText>{text || "This part of the chat can’t be shown."}</PlainText>}
        >
          {content}
        </DrawnApart>
      ))}
    </RowSection>
  ));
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
  readonly tasks: ReturnType<typeof useTaskRows>;
}

function entryRows(chat: Chat, log: Log): readonly ThreadRow[] {
  const { entries } = chat.thread;
  const rowsOf = rowsOfEntry(chat, log);
  let next = 0;
  return log.joined.flatMap((entry) => {
    const [own, ...offers] = rowsOf(entry);
    // A message that was cut has several entries, and the joined one has the number of the last: tasks may belong to
    // any.
    const from = next;
    while (next < entries.length && entries[next]!.seq <= entry.seq) next++;
    const tasks = entries.slice(from, next).flatMap((one) => log.tasks.at(one));
    return [...(own ? [own] : []), ...tasks, ...offers];
  });
}

function rowsOfEntry(chat: Chat, { days, today, seen }: Log): (entry: Entry) => readonly ThreadRow[] {
  const { session, sending, receipt, facts, name } = chat;
  const { blocks, thoughts, calls } = facts;
  const busyTurn = isTurnBusy(session.turn) ? session.turn?.id : undefined;
  const offer = sending.replyTo(calls.offer);
  return (entry) => {
    const { seq, body, turnId } = entry;
    const day = days.days.get(seq);
    const divider = day !== undefined && <DayDivider label={dayLabelText(day, today)} />;
    const message = messageOf(entry);
    const row = (id: string, content: ReactNode): readonly ThreadRow[] => [
      { id, seq, text: message?.text, content: withDivider(divider, content) },
      ...(offer && offer.under === message?.messageId
        ? [{ id: `offer-${id}`, seq, content: <SuggestedReplies appear={!seen.has(entry)} /> }]
        : []),
    ];
    if (message?.role === "user") {
      const { messageId } = message;
      return row(
        `u-${messageId}`,
        <LoggedUserMessage
          message={message}
          receipt={receipt?.messageId === messageId ? receipt.receipt : undefined}
          joined={turnId === busyTurn ? blocks.read.get(seq) : undefined}
          isShared={session.spaceId !== ""}
        />,
      );
    }
    if (message?.role === "parent")
      return row(
        `u-${message.messageId}`,
        <ParentMessage messageId={message.messageId} text={message.text} />,
      );
    const block = blocks.of.get(seq) ?? "";
    const span = thoughts.get(block);
    return row(
      message ? `a-${message.messageId}` : String(seq),
      <EntryRow
        entry={entry}
        block={block}
        first={span?.first === seq ? span.call : undefined}
        name={name}
        settled={seen.has(entry)}
        call={body.case === "toolResult" ? calls.logged.get(body.value.callId) : undefined}
      />,
    );
  };
}

/** A divider may come and go; the row under it stays what it is. */
function withDivider(divider: ReactNode, content: ReactNode): ReactNode {
  return (
    <>
      {divider}
      {content}
    </>
  );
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
  return [...direct, ...queue].map((message, index): ThreadRow => {
    const isFirst = message === queue[0];
    const content = <UnloggedRow chat={chat} message={message} first={isFirst} joining={direct.length > 0} />;
    return {
      id: `u-${message.requestId}`,
      waits: true,
      text: message.text,
      content: withDivider(index === 0 && isNewDay && <DayDivider label="Today" />, content),
    };
  });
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
