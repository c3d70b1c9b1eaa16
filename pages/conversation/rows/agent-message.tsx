import { Fragment, type ReactNode, use } from "react";
import type { Message, ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { isStepCall } from "../log/thought-spans.ts";
import { QuietCallsContext, SettledContext } from "./contexts.ts";
import { useReplyLanding } from "./reply-landing.ts";
import "./rows.css";
import { useShared } from "./shared-value.ts";
import { StepFold } from "./step-fold.tsx";
import { StepLine } from "./step-line.tsx";
import { ThoughtFoldButton } from "./thought-fold-button.tsx";

interface AgentMessageProps {
  readonly message: Message;
  readonly block: string;
  /** The call before which the block's fold button stands. */
  readonly first: string | undefined;
}

/** What the agent said, and what it did with that. */
export function AgentMessage({ message, block, first }: AgentMessageProps) {
  const { messageId, text, toolCalls } = message;
  return (
    <>
      {text && <AgentText messageId={messageId} text={text} />}
      {toolCalls.map((call) => (
        <Fragment key={call.id}>
          {call.id === first && <ThoughtFoldButton block={block} />}
          <CallRow call={call} block={block} />
        </Fragment>
      ))}
    </>
  );
}

function AgentText({ messageId, text }: { readonly messageId: string; readonly text: string }) {
  const isSettled = use(SettledContext);
  const landing = useReplyLanding(messageId);
  return (
    <div
      ref={landing}
      data-row={`m-${messageId}`}
      className={cn("work-markdown", !isSettled && "animate-arrive")}
    >
      <MarkdownText text={text} id={messageId} />
    </div>
  );
}

interface CallRowProps {
  readonly call: ToolCall;
  readonly block: string;
}

function CallRow({ call, block }: CallRowProps): ReactNode {
  const isQuiet = useShared(QuietCallsContext, (quiet) => quiet.has(call.id));
  if (isQuiet || !isStepCall(call)) return null;
  return (
    <StepFold block={block}>
      <StepLine call={call} />
    </StepFold>
  );
}
