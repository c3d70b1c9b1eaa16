import { type ReactNode, useEffect, useRef, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { sendingAnswerText } from "./serve-call.ts";
import type { AgentFrameProps, OpenQuestion } from "./shown-page.ts";

interface FrameFootProps extends AgentFrameProps {
  /** It may act for the person. */
  readonly live: boolean;
  /** What became of the page's last action. */
  readonly status: string;
  readonly tell: (status: string) => void;
}

/** What is said under a page, and for a question the ways around it. */
export function FrameFoot(props: FrameFootProps) {
  const { shown, place = "inline", framed = false, live, status, tell } = props;
  const question = shown.kind === "question" && live ? shown.open : undefined;
  // The answer may have gone out before the page was drawn anew.
  const isArriving = question?.sent === "arriving";
  const text = status || (live ? isArriving && sendingAnswerText : noteOf(shown));
  return (
    <>
      {(place === "inline" || text) && (
        <p
          aria-live="polite"
          className={
            text ? cn("text-meta wrap-anywhere", (framed || place === "panel") && "px-4 py-2") : "sr-only"
          }
        >
          {text}
        </p>
      )}
      {question && (
        <WaysAround
          question={question}
          error={status ? undefined : question.error}
          onSkip={() => {
            tell("");
            question.skip();
          }}
        />
      )}
    </>
  );
}

function noteOf(shown: AgentFrameProps["shown"]): string {
  if (shown.kind === "question") return "Read-only now. It can no longer answer or message the task.";
  if (shown.building) return "";
  return shown.note ?? "Read-only. It can no longer save or message the task.";
}

interface WaysAroundProps {
  readonly question: OpenQuestion;
  /** Unless the page's status says it already. */
  readonly error: unknown;
  readonly onSkip: () => void;
}

/** A person can always answer without the page, or not at all. */
function WaysAround({ question, error, onSkip }: WaysAroundProps) {
  const { sent, fallback } = question;
  const [inWords, setInWords] = useState(false);
  if (inWords) return <WithFocus>{fallback}</WithFocus>;
  return (
    <>
      {Boolean(error) && <ErrorNotice variant="banner" error={error} />}
      <div className="flex items-center justify-end gap-2 px-4 pb-4">
        {fallback && (
          <Button variant="dim" size="sm" className="me-auto -ms-3" onClick={() => setInWords(true)}>
            Answer in words instead
          </Button>
        )}
        <Tooltip label="The agent goes on without an answer">
          <Button
            variant="soft"
            size="sm"
            aria-label="Skip this question"
            pending={sent === "skipping"}
            disabled={sent === "arriving"}
            onClick={onSkip}
          >
            Skip
          </Button>
        </Tooltip>
      </div>
    </>
  );
}

/** Begins where there is something to write, or else to press. */
function WithFocus({ children }: { readonly children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const field = box.current?.querySelector<HTMLElement>("[contenteditable=true], textarea, input");
    (field ?? box.current?.querySelector<HTMLElement>("button"))?.focus();
  }, []);
  return <div ref={box}>{children}</div>;
}
