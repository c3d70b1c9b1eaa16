import { useId } from "react";
import type { Message } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { CollapsibleContext } from "~/pages/agent-work/asks/questions/collapsible-context.tsx";
import { ChatIcon } from "~/pages/ui/icons.tsx";
import { MessageAttachments } from "../rows/message-attachments.tsx";
import { useToday } from "../rows/use-today.ts";
import { logTimeText } from "./log-time.ts";

interface ChatBriefProps {
  readonly message: Message;
  /** The task began with it. */
  readonly first: boolean;
  readonly at: number;
  /** The agent's. */
  readonly name: string;
}

/** What the chat that started a task wrote into it. */
export function ChatBrief({ message, first, at, name }: ChatBriefProps) {
  const id = useId();
  const today = useToday();
  return (
    <div className="grid justify-items-start gap-1 text-sm text-fg-secondary">
      <p className="flex items-center gap-2 text-meta">
        <span className="grid size-4 place-items-center">
          <ChatIcon size={14} />
        </span>
        {first ? "Started" : "Sent"} by {name} from Chat · {logTimeText(at, today)}
      </p>
      <div className="ms-6 min-w-0">
        <CollapsibleContext id={id} text={first ? withoutHeading(message.text) : message.text} />
      </div>
      <MessageAttachments
        paths={message.attachments}
        annotations={message.annotations}
        className="ms-6 justify-start"
      />
    </div>
  );
}

/** The heading of a first brief is the task's title, which stands above already. */
function withoutHeading(text: string): string {
  return text.replace(/^#.*(?:\n\s*)*/, "");
}
