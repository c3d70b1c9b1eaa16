/*
 * Shows the noted answers on a card beside the talk, for wide windows only and hidden from screen
 * readers. Each value is revealed over a time that grows with its length.
 */
import type { CSSProperties } from "react";
import type { NotebookLine } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import "./interview-notebook.css";

interface InterviewNotebookProps {
  readonly botName: string;
  readonly lines: readonly NotebookLine[];
  /** How many invitations went out, once some didn't. */
  readonly invited: number | undefined;
}

const writtenFirstMs = 260;
const letterMs = 36;
/**
 * A value of 5 letters takes 260 + 36 × 5 = 440 ms, and from 27 letters on the limit applies.
 */
const longestMs = 1200;

/** The page on which the bot writes down what it hears. */
export function InterviewNotebook({ botName, lines, invited }: InterviewNotebookProps) {
  // An absent or empty studio name falls through to the company, and then to the bot's own notes.
  const valueOf = (step: string) => lines.find((line) => line.step === step)?.value;
  // The width is the margin beside a centred column of 560px: in a window of 1440px, (1440 − 560)
  // / 2 = 440px.
  return (
    <div
      aria-hidden
      className="pointer-events-none absolute inset-y-0 end-0 hidden w-[calc((100vw-560px)/2)] place-items-center px-6 pb-14 xl:grid"
    >
      <div className="w-full max-w-72 animate-enter rounded-2xl bg-card p-5 shadow-ui-card">
        <p className="border-b border-line pb-3 text-section wrap-anywhere">
          {valueOf("studio") || valueOf("company") || `${botName}’s notes`}
        </p>
        <dl className="flex flex-col">
          {lines.map(({ step, label, value }) => (
            <div key={step} className="border-b border-line-subtle py-2.5 last:border-0 last:pb-0">
              <dt className="text-meta">{label}</dt>
              <Written value={step === "team" && invited !== undefined ? invitedText(invited) : value} />
            </div>
          ))}
        </dl>
      </div>
    </div>
  );
}

/**
 * Zero reads as "none invited", unlike `undefined`, which leaves the noted value in place.
 */
function invitedText(count: number): string {
  return `${count || "none"} invited`;
}

/** Comes in from its first letter to its last, as if by hand. */
function Written({ value }: { readonly value: string }) {
  const durationMs = Math.min(longestMs, writtenFirstMs + letterMs * value.length);
  // The key makes a changed value a new element, which starts the animation over.
  return (
    <dd
      key={value}
      className="notebook-written text-sm wrap-anywhere"
      style={{ "--write-duration": `${durationMs}ms` } as CSSProperties}
    >
      {value}
    </dd>
  );
}
