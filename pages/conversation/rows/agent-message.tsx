import { Fragment, type ReactNode, use } from "react";
import type { Message, ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { PresentedPageCard } from "~/pages/agent-pages/panel/presented-page-card.tsx";
import { MovedToSpaceLine } from "~/pages/agent-work/asks/approvals/moved-to-space-line.tsx";
import { parseSpaceCreated } from "~/pages/agent-work/asks/approvals/space-created.ts";
import { AnsweredPage } from "~/pages/agent-work/asks/questions/answered-page.tsx";
import { AnsweredQuestion } from "~/pages/agent-work/asks/questions/answered-question.tsx";
import { useShared } from "~/pages/base/shared-value.ts";
import { parseCallArguments } from "~/pages/threads/log/call-arguments.ts";
import { taskActClauses } from "~/pages/threads/log/clauses.ts";
import {
  AgentPagesContext,
  AskClausesContext,
  CallFactsContext,
  QuietCallsContext,
  SettledContext,
  TaskMarksContext,
} from "~/pages/threads/log/contexts.ts";
import { questionPage } from "~/pages/threads/log/question-arguments.ts";
import { isStepCall } from "~/pages/threads/log/thought-spans.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { MemoryChangeContext, MemoryChangeLine } from "./memory-change-line.tsx";
import { parseMemoryChange } from "./memory-change.ts";
import { useMessageLinks } from "./message-links.tsx";
import { PlanOfferButton } from "./plan-offer-button.tsx";
import { useReplyLanding } from "./reply-landing.ts";
import "./rows.css";
import { StepFold } from "./step-fold.tsx";
import { StepLine } from "./step-line.tsx";
import { TaskClausesLine } from "./task-clauses-line.tsx";
import { ThoughtFoldButton } from "./thought-fold-button.tsx";

interface AgentMessageProps {
  /** The agent's. */
  readonly name: string;
  readonly message: Message;
  /** Its entry in the log. */
  readonly seq: bigint;
  readonly block: string;
  /** The call before which the block's fold button stands. */
  readonly first: string | undefined;
}

/** What the agent said, and what it did with that. */
export function AgentMessage({ name, message, seq, block, first }: AgentMessageProps) {
  const { messageId, text, toolCalls } = message;
  return (
    <>
      {text && <AgentText name={name} messageId={messageId} text={text} seq={seq} />}
      <MessageExtras messageId={messageId} />
      {toolCalls.map((call) => (
        <Fragment key={call.id}>
          {call.id === first && <ThoughtFoldButton block={block} />}
          <CallRow call={call} block={block} />
        </Fragment>
      ))}
    </>
  );
}

interface AgentTextProps {
  readonly name: string;
  readonly messageId: string;
  readonly text: string;
  readonly seq: bigint;
}

function AgentText({ name, messageId, text, seq }: AgentTextProps) {
  const isSettled = use(SettledContext);
  const landing = useReplyLanding(messageId);
  const links = useMessageLinks(seq);
  return (
    <div
      ref={landing}
      data-row={`m-${messageId}`}
      role="group"
      aria-label={name}
      className={cn("work-markdown", !isSettled && "animate-arrive")}
    >
      <MarkdownText text={text} id={messageId} links={links} />
    </div>
  );
}

/** What a message stands for besides its words. */
function MessageExtras({ messageId }: { readonly messageId: string }) {
  const { workspaceId } = use(MemoryChangeContext);
  const plan = useShared(CallFactsContext, ({ plans }) => plans.get(messageId));
  const marks = useShared(TaskMarksContext, (all) => all.get(messageId));
  const asks = useShared(AskClausesContext, (all) => all.get(messageId));
  const clauses = [...(marks ? taskActClauses(marks) : []), ...(asks ?? [])];
  return (
    <>
      {plan && <PlanOfferButton workspaceId={workspaceId} offer={plan} />}
      {clauses.length > 0 && <TaskClausesLine clauses={clauses} />}
    </>
  );
}

interface CallRowProps {
  readonly call: ToolCall;
  readonly block: string;
}

function CallRow({ call, block }: CallRowProps): ReactNode {
  const { id, shown } = call;
  const isSettled = use(SettledContext);
  const isQuiet = useShared(QuietCallsContext, (quiet) => quiet.has(id));
  const isLive = useShared(CallFactsContext, ({ live }) => live);
  const given = useShared(CallFactsContext, ({ standings, texts }) =>
    standings.get(id) === "done" ? texts.get(id) : undefined,
  );
  const { workspaceId, sessionId } = use(MemoryChangeContext);
  const page = useShared(AgentPagesContext, ({ answered }) => answered.get(id));
  const path = useShared(AgentPagesContext, ({ cards }) => cards.get(id));
  const presented = useShared(AgentPagesContext, (pages) =>
    path === undefined ? undefined : pages.presented,
  );
  if (page && questionPage(parseCallArguments(call)))
    return <AnsweredPage workspaceId={workspaceId} page={page} />;
  if (path !== undefined && presented)
    return <PresentedPageCard {...{ workspaceId, sessionId, path, presented }} />;
  if (shown.case === "question")
    return given && <AnsweredQuestion call={call} result={given} appear={!isSettled || isLive} />;
  if (isQuiet) return null;
  const memory = shown.case === "memory" && given ? parseMemoryChange(given) : undefined;
  if (memory) return <MemoryChangeLine callId={id} change={memory} />;
  const space = shown.case === "space" && given ? parseSpaceCreated(given) : undefined;
  if (space) return <MovedToSpaceLine call={id} space={space} />;
  if (!isStepCall(call)) return null;
  return (
    <StepFold block={block}>
      <StepLine call={call} />
    </StepFold>
  );
}
