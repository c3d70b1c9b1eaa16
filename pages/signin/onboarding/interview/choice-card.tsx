/*
 * Draws an answer as a card that is one large button, with a title, an optional badge and an
 * optional line of detail.
 */
import type { ReactNode } from "react";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { cn } from "~/pages/ui/class-names.ts";

interface ChoiceCardProps {
  readonly title: ReactNode;
  readonly badge?: ReactNode;
  readonly detail?: string | undefined;
  readonly onChoose: () => void;
}

/** An answer that needs a word of explanation. */
export function ChoiceCard({ title, badge, detail, onChoose }: ChoiceCardProps) {
  // The content is made of spans, as a button may hold no block elements. `type="button"` keeps a
  // click from submitting a form around it.
  return (
    <button
      type="button"
      className={cn(cardVariants({ surface: "flat", pressable: true }), "flex flex-col gap-1")}
      onClick={onChoose}
    >
      <span className="flex flex-wrap items-center justify-between gap-2 text-row-title">
        {title}
        {badge}
      </span>
      {detail && <span className="text-sm text-fg-secondary">{detail}</span>}
    </button>
  );
}
