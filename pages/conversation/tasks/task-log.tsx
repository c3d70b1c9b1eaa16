import { create } from "@bufbuild/protobuf";
import { memo, type ReactNode, useMemo } from "react";
import { ClosedUiSchema, type Entry, type Message } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AnsweredPage } from "~/pages/agent-work/asks/questions/answered-page.tsx";
import { useShared } from "~/pages/base/shared-value.ts";
import { AgentPagesContext } from "~/pages/threads/log/contexts.ts";
import { couldNotLook, readLookVerdict } from "~/pages/threads/log/look-verdict.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { useMessageLinks } from "../rows/message-links.tsx";
import { PlainRow } from "../rows/plain-row.tsx";
import { RowSection } from "../rows/row-section.tsx";
import { ChatBrief } from "./chat-brief.tsx";
import { LookLine } from "./look-line.tsx";
import { OutcomeLine } from "./outcome-line.tsx";
import { readTaskLog, type TaskLogContents, type TaskLogRow } from "./task-log-rows.ts";
import { TaskLogStepRow } from "./task-log-step-row.tsx";
import { type EarlierRows, rowIdOf, useDrawnSections } from "./use-drawn-sections.ts";
import { WorkCard } from "./work-card.tsx";

interface TaskLogProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly entries: readonly Entry[];
  /** The agent's. */
  readonly name: string;
  /** The turn that goes on; empty for none. */
  readonly liveTurn: string;
  /** The turn waits for something other than its commands and tasks. */
  readonly held: boolean;
  /** Draws what the person wrote. */
  readonly renderSent: (message: Message, entry: Entry) => ReactNode;
  /** Draws what a call made, in place of the call. */
  readonly renderCall?: RenderCall | undefined;
  /** The id of the row at which the person left the log; nothing for its end. */
  readonly left: string | undefined;
  /** Draws what stands above the first row while there are earlier ones. */
  readonly renderEarlier: (earlier: EarlierRows) => ReactNode;
}

/** What the agent does is there to be read, and not read out step by step. */
const stepKinds: ReadonlySet<TaskLogRow["kind"]> = new Set(["steps", "work", "look"]);

/** Gives nothing for a call that made nothing to look at. */
export type RenderCall = (callId: string) => ReactNode;

/** Everything that a task was told, said and did, with nothing folded away. */
export const TaskLog = memo(function TaskLog(props: TaskLogProps) {
  const { entries, liveTurn, left, renderCall, renderEarlier } = props;
  const log = useMemo(() => readTaskLog(entries, liveTurn), [entries, liveTurn]);
  const { sections, earlier } = useDrawnSections(log.rows, left);
  return (
    <>
      {earlier.more && renderEarlier(earlier)}
      {sections.map(({ number, rows }) => (
        <RowSection key={number}>
          {rows
            .filter(({ kind, key }) => kind !== "finish" || renderCall?.(key) !== undefined)
            .map((row) => (
              <div
                key={row.key}
                id={rowIdOf(row)}
                data-row={rowIdOf(row)}
                aria-live={stepKinds.has(row.kind) ? "off" : undefined}
              >
                <DrawnApart
                  // What has come since may have mended it.
                  item={String(entries.length)}
                  instead={<PlainRow text={"message" in row ? row.message.text : undefined} />}
                >
                  <LogRow {...props} log={log} row={row} />
                </DrawnApart>
              </div>
            ))}
        </RowSection>
      ))}
    </>
  );
});

function LogRow({
  log,
  row,
  ...props
}: TaskLogProps & { readonly log: TaskLogContents; readonly row: TaskLogRow }) {
  const { workspaceId, taskId, name, liveTurn, held, renderSent, renderCall } = props;
  const isLive = ({ turnId }: { readonly turnId: string }): boolean => turnId === liveTurn;
  switch (row.kind) {
    case "brief":
      return <ChatBrief message={row.message} first={row.first} at={row.at} name={name} />;
    case "person":
      return renderSent(row.message, row.entry);
    case "agent":
      return <AgentText name={name} message={row.message} seq={BigInt(row.key)} />;
    case "look": {
      const answer = log.answers.get(row.key);
      const look = log.failedLooks.has(row.key) ? couldNotLook : readLookVerdict(answer ?? "", log);
      return <LookLine look={look} callId={row.key} live={isLive(row)} />;
    }
    case "page":
      // While the question waits for its answer, its page shows above the composer and not here.
      if (!log.answers.has(row.key) && isLive(row)) return null;
      return <AskedPage workspaceId={workspaceId} taskId={taskId} question={row} />;
    case "work":
      return (
        <WorkCard
          workspaceId={workspaceId}
          taskId={taskId}
          work={row.work}
          live={isLive(row)}
          held={held}
          cards={renderCall?.(row.work.id)}
        />
      );
    case "steps":
      return (
        <ol className="grid gap-1.5">
          {row.steps.map((step) => (
            <li key={step.key} className="min-w-0">
              {renderCall?.(step.key) ?? (
                <TaskLogStepRow
                  workspaceId={workspaceId}
                  taskId={taskId}
                  step={step}
                  answer={log.answers.get(step.key)}
                  process={log.processes.get(step.shown.as === "command" ? step.shown.id : step.key)}
                  awaited={log.awaited.has(step.key)}
                />
              )}
            </li>
          ))}
        </ol>
      );
    case "finish":
      return renderCall?.(row.key);
    case "outcome":
      return <OutcomeLine end={row} name={name} />;
    default:
      return row satisfies never;
  }
}

interface AskedPageProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly question: Extract<TaskLogRow, { kind: "page" }>;
}

function AskedPage({ workspaceId, taskId, question: { key, ui, text } }: AskedPageProps) {
  const answered = useShared(AgentPagesContext, (pages) => pages.answered.get(key));
  // Nothing was entered in a page whose question was withdrawn.
  const page = answered ?? create(ClosedUiSchema, { id: key, callId: key, sessionId: taskId, ui, text });
  return <AnsweredPage workspaceId={workspaceId} page={page} />;
}

interface AgentTextProps {
  readonly name: string;
  readonly message: Message;
  readonly seq: bigint;
}

function AgentText({ name, message, seq }: AgentTextProps) {
  const { messageId, text } = message;
  const links = useMessageLinks(seq);
  return (
    <div role="group" aria-label={name} className="work-markdown">
      <MarkdownText text={text} id={messageId} links={links} />
    </div>
  );
}
