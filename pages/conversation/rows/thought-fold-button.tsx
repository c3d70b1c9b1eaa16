import { use } from "react";
import type { ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useShared } from "~/pages/base/shared-value.ts";
import type { CallFacts } from "~/pages/threads/log/call-facts.ts";
import {
  CallFactsContext,
  FoldStatusContext,
  SettledContext,
  ThoughtsContext,
  ToggleThoughtsContext,
} from "~/pages/threads/log/contexts.ts";
import { StepMark } from "~/pages/threads/log/step-mark.tsx";
import { isStepCall, thoughtText } from "~/pages/threads/log/thought-spans.ts";
import { useHeldText } from "~/pages/threads/words/held-text.ts";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import { stepLabelOrThinking } from "~/pages/threads/words/step-label.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { ChevronRightIcon } from "~/pages/ui/icons.tsx";

/** Stands for the steps of a block: tells what goes on or how long it took, and opens them. */
export function ThoughtFoldButton({ block }: { readonly block: string }) {
  const isSettled = use(SettledContext);
  const toggle = use(ToggleThoughtsContext);
  const isOpen = useShared(ThoughtsContext, ({ open }) => open.has(block));
  const isLive = useShared(ThoughtsContext, ({ live }) => live === block);
  const text = useShared(ThoughtsContext, ({ thoughts }) => {
    const span = thoughts.get(block);
    return span ? thoughtText(span) : "";
  });
  if (!text) return null;
  return (
    <Fold shown appear={!isSettled}>
      <button
        type="button"
        data-row={`t-${block}`}
        data-step=""
        aria-live="off"
        aria-expanded={isOpen}
        onClick={() => toggle(block)}
        className={cn(
          "flex max-w-full items-center gap-1 rounded-sm text-start text-base leading-6 text-fg-tertiary transition-colors",
          "over:text-fg",
        )}
      >
        {isLive ? <LiveFoldText done={text} /> : <span className="truncate">{text}</span>}
        <ChevronRightIcon size={14} className={cn("transition-transform", isOpen && "rotate-90")} />
      </button>
    </Fold>
  );
}

/** `done` tells how long the block took, for when nothing goes on. */
function LiveFoldText({ done }: { readonly done: string }) {
  const step = useShared(CallFactsContext, runningStepId);
  const status = useShared(FoldStatusContext, (text) => text);
  // Held as one, so that a mark never stands before the words of something else.
  const shown = useHeldText(step || status || done);
  const call = useShared(CallFactsContext, ({ logged }) => logged.get(shown));
  return (
    <>
      {call && <StepMark standing="running" />}
      <RollingLabel text={call ? stepLabelOrThinking(call) : shown} live={!!(step || status)} />
    </>
  );
}

/** Steps that were begun together run one after the other: the last one may still wait. */
function runningStepId({ standings, logged }: CallFacts): string {
  const isRunning = (call: ToolCall) => standings.get(call.id) === "running" && isStepCall(call);
  return [...logged.values()].findLast(isRunning)?.id ?? "";
}
