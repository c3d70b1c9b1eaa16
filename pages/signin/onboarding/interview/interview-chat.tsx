/*
 * Renders the talk as a scrolling column: the finished lines, then the bot's current message, then
 * the controls or the outcome. The current message shows the failure if there is one, else the
 * words typed so far, else thinking dots. The length of the transcript keys the current message
 * and the controls, so each new turn mounts them afresh, which replays their entrance and moves
 * the focus. `End` closes the column and keeps its bottom in view.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { errorMessage } from "~/pages/api/errors.ts";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { ThinkingDots } from "~/pages/ui/thinking-dots.tsx";
import { BotMessage } from "./bot-message.tsx";
import type { useCompletion } from "./use-completion.ts";
import type { Interview } from "./use-interview.ts";

interface InterviewChatProps {
  readonly botName: string;
  readonly image: string;
  readonly interview: Interview;
  readonly completion: ReturnType<typeof useCompletion>;
  /** How the current question can be answered. */
  readonly controls: ReactNode;
  /** What became of the set-up, once the talk is over. */
  readonly outcome: ReactNode;
}

/** What was said so far, and what the person can say now. */
export function InterviewChat(props: InterviewChatProps) {
  const { botName, image, interview, completion, controls, outcome } = props;
  // While the talk isn't settled the column is marked busy, which lets a screen reader wait for
  // the whole text instead of reading it piece by piece.
  const { transcript, typed, isSettled, readingSite } = interview;
  // Lines of the bot in the transcript are `still`, because they have already come in as the
  // current message and would otherwise move a second time.
  return (
    <div className="min-h-0 flex-1 overflow-y-auto mask-t-from-96% [scrollbar-gutter:stable_both-edges]">
      <div
        aria-live="polite"
        aria-busy={!isSettled}
        className="mx-auto flex max-w-140 flex-col gap-5 px-4 pt-6 pb-14 lg:pt-[20dvh]"
      >
        {transcript.map(({ who, text }, index) =>
          who === "bot" ? (
            <BotMessage key={index} still name={botName} image={image}>
              {text}
            </BotMessage>
          ) : (
            <p
              key={index}
              className="max-w-[85%] animate-enter self-end rounded-2xl bg-fill px-4 py-2.5 text-base wrap-anywhere"
            >
              {text}
            </p>
          ),
        )}
        <BotMessage key={transcript.length} name={botName} image={image}>
          {interview.failure ? (
            <FailedTurn interview={interview} completion={completion} />
          ) : (
            typed || <ThinkingDots label={`${botName} is typing`} className="h-5" />
          )}
        </BotMessage>
        {readingSite && (
          <p className="flex items-center gap-2 ps-13 text-sm text-fg-secondary">
            <Spinner size="sm" />
            Reading {readingSite}…
          </p>
        )}
        {controls && <Controls key={`controls ${transcript.length}`}>{controls}</Controls>}
        {outcome && <div className="flex flex-col gap-4 sm:ps-13">{outcome}</div>}
        <End />
      </div>
    </div>
  );
}

/** Takes the focus, so that a question can be answered from the keyboard at once. */
function Controls({ children }: { readonly children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  // Runs once for each mount. It relies on the key given by `InterviewChat` to run again for the
  // next question.
  useEffect(() => {
    // Takes the first match in document order, so a field standing before a button wins. Disabled
    // buttons are passed over.
    const first = box.current?.querySelector<HTMLElement>("input, textarea, button:not(:disabled)");
    // Scrolling is left to `End`, as a jump by the browser would disturb its smooth motion.
    first?.focus({ preventScroll: true });
  }, []);
  return (
    <div ref={box} className="animate-enter sm:ps-13">
      {children}
    </div>
  );
}

/** Stays in sight while the talk over it grows. */
function End() {
  const end = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The observed element is the direct parent, so `End` has to stay an immediate child of the
    // column.
    const talk = end.current?.parentElement;
    if (!talk) return undefined;
    // Starting from zero makes the first measurement count as growth, so a restored talk opens at
    // its end.
    let height = 0;
    const sizes = new ResizeObserver(() => {
      const behavior = prefersReducedMotion() ? "auto" : "smooth";
      // Only growth scrolls. From 400 to 460 pixels it does, and from 460 to 430 it doesn't, but
      // 430 is then remembered, so 450 scrolls again.
      if (talk.offsetHeight > height) end.current?.scrollIntoView({ block: "nearest", behavior });
      height = talk.offsetHeight;
    });
    sizes.observe(talk);
    return () => sizes.disconnect();
  }, []);
  // The scroll margin equals the column's bottom padding, so that scrolling brings the padding
  // into view too.
  return <div ref={end} className="scroll-mb-14" />;
}

/**
 * Takes the place of the bot's words when a turn fails. Trying again is always offered, finishing
 * early only if the failure is passable.
 */
function FailedTurn({ interview, completion }: Pick<InterviewChatProps, "interview" | "completion">) {
  const { failure, retry } = interview;
  // True from the moment a completion starts, also after it has ended, so that no turn can be
  // retried beside it.
  const isEnding = !completion.isIdle;
  return (
    <div role="alert" className="flex flex-col items-start gap-3">
      {errorMessage(failure?.error)}
      <span className="flex flex-wrap gap-2">
        <Button ref={takeFreeFocus} size="sm" round disabled={isEnding} onClick={retry}>
          Try again
        </Button>
        {failure?.isPassable && (
          <Button
            size="sm"
            round
            variant="secondary"
            pending={completion.isPending}
            disabled={isEnding}
            onClick={() => completion.mutate()}
          >
            Finish setup
          </Button>
        )}
      </span>
    </div>
  );
}
