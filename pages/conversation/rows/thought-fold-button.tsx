import { use } from "react";
import type { ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useShared } from "~/pages/base/shared-value.ts";
import {
  FoldStatusContext,
  SettledContext,
  ThoughtsContext,
  ToggleThoughtsContext,
} from "~/pages/threads/log/contexts.ts";
import { StepMark } from "~/pages/threads/log/step-mark.tsx";
import { thoughtText } from "~/pages/threads/log/thought-spans.ts";
import { HeldRollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { stepLabelOrThinking } from "~/pages/threads/words/step-label.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { ChevronRightIcon } from "~/pages/ui/icons.tsx";
import { useHeldStanding } from "./step-line.tsx";

/** Stands for the steps of a block: tells what goes on or how long it took, and opens them. */
export function ThoughtFoldButton({ block }: { readonly block: string }) {
  const isSettled = use(SettledContext);
  const toggle = use(ToggleThoughtsContext);
  const last = useShared(ThoughtsContext, ({ thoughts }) => thoughts.get(block)?.last);
  const isOpen = useShared(ThoughtsContext, ({ open }) => open.has(block));
  const isLive = useShared(ThoughtsContext, ({ live }) => live === block);
  const text = useShared(ThoughtsContext, ({ thoughts }) => {
    const span = thoughts.get(block);
    return span ? thoughtText(span) : "";
  });
  if (!last) return null;
  return (
    <Fold shown appear={!isSettled}>
      <button
        type="button"
        data-row={`t-${block}`}
        data-step=""
        aria-expanded={isOpen}
        onClick={() => toggle(block)}
        className={cn(
          "flex max-w-full items-center gap-1 rounded-sm text-start text-base leading-6 text-fg-tertiary transition-colors",
          "over:text-fg",
        )}
      >
        {isLive ? <LiveFoldText call={last} done={text} /> : <span className="truncate">{text}</span>}
        <ChevronRightIcon size={14} className={cn("transition-transform", isOpen && "rotate-90")} />
      </button>
    </Fold>
  );
}

interface LiveFoldTextProps {
  readonly call: ToolCall;
  /** How long the block took, for when nothing goes on. */
  readonly done: string;
}

function LiveFoldText({ call, done }: LiveFoldTextProps) {
  const isRunning = useHeldStanding(call.id) === "running";
  const status = useShared(FoldStatusContext, (text) => text);
  const doing = isRunning ? stepLabelOrThinking(call) : status;
  return (
    <>
      {isRunning && <StepMark standing="running" />}
      <HeldRollingLabel text={doing || done} live={doing !== ""} />
    </>
  );
}
