import { useMutation } from "@tanstack/react-query";
import { type ReactNode, use, useEffect, useRef, useState } from "react";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { AgentFrameProps } from "./shown-page.ts";

interface FrameFootProps extends AgentFrameProps {
  /** It may act for the person. */
  readonly live: boolean;
  /** What became of the page's last action. */
  readonly status: string;
}

/** What is said under a page, and for a question the ways around it. */
export function FrameFoot(props: FrameFootProps) {
  const { workspaceId, shown, place = "inline", framed = false, live, status } = props;
  const isQuestion = shown.kind === "question";
  const note = live ? "" : noteOf(shown);
  const text = status || note;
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
      {isQuestion && live && <WaysAround workspaceId={workspaceId} shown={shown} />}
    </>
  );
}

function noteOf(shown: AgentFrameProps["shown"]): string {
  if (shown.kind === "question") return "Read-only now. It can no longer answer or message the task.";
  if (shown.building) return "";
  return shown.note ?? "Read-only. It can no longer save or message the task.";
}

interface WaysAroundProps {
  readonly workspaceId: string;
  readonly shown: Extract<AgentFrameProps["shown"], { readonly kind: "question" }>;
}

/** A person can always answer without the page, or not at all. */
function WaysAround({ workspaceId, shown }: WaysAroundProps) {
  const { questionId = "", onDone, fallback } = shown;
  const client = use(SessionClientContext);
  const [inWords, setInWords] = useState(false);
  const skip = useMutation({
    mutationFn: () => client.answerQuestion({ workspaceId, questionId, answer: "", dismiss: true }),
    onSuccess: onDone,
  });
  if (inWords) return <WithFocus>{fallback}</WithFocus>;
  return (
    <>
      {skip.error && <ErrorNotice variant="banner" error={skip.error} />}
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
            pending={skip.isPending}
            onClick={() => skip.mutate()}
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
