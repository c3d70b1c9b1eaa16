import { CardStatusHeader } from "~/pages/ui/card.tsx";
import { SuccessIcon } from "~/pages/ui/icons.tsx";
import { PulsingDot } from "~/pages/ui/pulsing-dot.tsx";
import type { FramePlace } from "../protocol/messages.ts";
import type { AgentFrameProps } from "./shown-page.ts";

interface FrameHeadingProps {
  readonly title: string;
  readonly shown: AgentFrameProps["shown"];
  readonly place: FramePlace;
  readonly closed: boolean;
  readonly live: boolean;
  /** Answered or asked here and now. */
  readonly sent: boolean;
}

/** What the page is, and how it stands. */
export function FrameHeading({ title, shown, place, closed, live, sent }: FrameHeadingProps) {
  const isQuestion = shown.kind === "question";
  const isAnswered = isQuestion && shown.value !== undefined;
  if (place === "inline" && isQuestion && !closed)
    return (
      <CardStatusHeader
        state={isAnswered || sent ? "done" : "skipped"}
        title={shown.text || title}
        corner={isAnswered ? "Answered" : sent ? "Sent" : "Read-only"}
      />
    );
  const isBuilding = !isQuestion && shown.building !== undefined;
  if (place === "panel" && !closed && (live || isBuilding)) return null;
  return (
    <p className="flex min-h-7 items-center gap-2 px-4 text-meta">
      {live ? <PulsingDot /> : <SuccessIcon size={14} />}
      {place === "inline" && (
        <span className="truncate">
          <span className="font-medium text-fg">{title}</span> ·{" "}
          {isQuestion ? "made for this question" : "made by Zumo"}
        </span>
      )}
      <span className="ms-auto">
        {closed ? "Closed" : live ? "" : sent ? "Sent" : isAnswered ? "Answered" : "Read-only"}
      </span>
    </p>
  );
}
