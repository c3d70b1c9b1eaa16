import { type ReactNode, use } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { AskPlaceContext, SheetHead } from "./sheet-head.tsx";

interface AskCardProps {
  /** Who asks; empty for the chat's own agent. */
  readonly from?: string;
  /** The card's name, when the question itself is none. */
  readonly label?: string | undefined;
  readonly question: ReactNode;
  /** Comes with a motion. */
  readonly enter?: boolean;
  readonly children?: ReactNode;
}

/** The one frame of everything that the agent waits for from the person. */
export function AskCard({ from = "", label, question, enter = false, children }: AskCardProps) {
  const place = use(AskPlaceContext);
  const name = label ?? (typeof question === "string" ? question : undefined);
  const line = <QuestionLine>{question}</QuestionLine>;
  const isLed = from !== "" && place.kind !== "further";
  return (
    <div
      className={cn(
        place.kind === "alone" && "rounded-3xl bg-raised shadow-ui-raised",
        place.kind === "further" && "border-t border-line-subtle",
      )}
    >
      {place.kind === "sheet" ? (
        <SheetHead {...place.head} question={line} />
      ) : (
        <div className="px-4 pt-3 pb-2">{isLed ? from : line}</div>
      )}
      <section aria-label={name} className={cn("grid grid-cols-1 gap-2", enter && "animate-enter")}>
        {isLed && <div className="px-4">{line}</div>}
        {children}
      </section>
    </div>
  );
}

function QuestionLine({ children }: { readonly children: ReactNode }) {
  return (
    <p data-question="" className="min-w-0 text-base font-medium wrap-anywhere whitespace-pre-line">
      {typeof children === "string" ? drawnText(children) : children}
    </p>
  );
}

/** What helps to decide, under the question. */
export function AskContextBlock({ children }: { readonly children: ReactNode }) {
  return <div className="grid gap-2 px-4 text-sm wrap-anywhere text-fg-secondary">{children}</div>;
}

/** Why the last decision didn't go through. */
export function AskFailure({ children }: { readonly children: string | undefined }) {
  return (
    children && (
      <div className="px-4">
        <ErrorNotice variant="banner">{children}</ErrorNotice>
      </div>
    )
  );
}

/** The end of a card: facts, then the buttons. */
export function AskFootBar({ children }: { readonly children: ReactNode }) {
  return (
    <div className="work-ask-foot flex flex-wrap items-center justify-end gap-2 px-4 pt-1 pb-4">
      {children}
    </div>
  );
}

/** A fact in the foot bar, before the buttons. */
export function AskFact({ children }: { readonly children: ReactNode }) {
  return <p className="me-auto min-w-0 truncate text-meta">{children}</p>;
}
