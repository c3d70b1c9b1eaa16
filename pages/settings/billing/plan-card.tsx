/*
 * Draws one plan as a card from texts and nodes that the caller has already prepared, along with
 * the chip that marks a popular plan. The card decides nothing about prices or actions; it only
 * leaves out the optional parts that are undefined. Its layout relies on a parent grid whose rows
 * the cards share.
 */
import { type ReactNode, useId } from "react";
import { Badge } from "~/pages/ui/badge.tsx";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { CheckIcon, iconSize, PopularIcon } from "~/pages/ui/icons.tsx";
import { RollingNumber } from "~/pages/ui/rolling-number.tsx";

interface PlanCardProps {
  readonly name: string;
  /** Stands beside the name. */
  readonly aside?: ReactNode;
  /**
   * A long blurb makes its row taller in the neighbouring cards, too, so what follows still lines
   * up.
   */
  readonly blurb: string;
  /**
   * Undefined drops the large figure, while the note beside it stays.
   */
  readonly price?: string | undefined;
  readonly note: string;
  readonly action: ReactNode;
  readonly credits: string;
  /** What the credits buy. */
  readonly estimates?: readonly string[] | undefined;
  /**
   * A heading above the features; without it the list stands alone.
   */
  readonly includes?: string | undefined;
  /**
   * Each line is also its React key, so no two may be equal within a card. The same holds for
   * estimates.
   */
  readonly features: readonly string[];
}

/** One plan among others. Its parts line up with theirs, as all cards of a row share its tracks. */
export function PlanCard(props: PlanCardProps) {
  const { name, aside, blurb, price, note, action, credits, estimates, includes, features } = props;
  // Labels the section by the name and its hidden " plan", so a card named Pro is announced as
  // "Pro plan". The aside stays outside the label.
  const nameId = useId();
  // The section spans six rows and has six direct children, one per row: heading, blurb, price,
  // action, credits and features. They are rendered even when partly empty; dropping or adding one
  // would shift the rest against the other cards.
  return (
    <section
      aria-labelledby={nameId}
      className={cn(
        cardVariants({ surface: "flat", padding: "none" }),
        "row-span-6 grid grid-rows-subgrid gap-y-3 p-5",
      )}
    >
      <div className="flex min-h-8 flex-wrap items-center justify-between gap-2">
        <h3 className="text-section">
          <span id={nameId}>
            {name}
            <span className="sr-only"> plan</span>
          </span>
        </h3>
        {aside}
      </div>
      <p className="text-sm text-fg-secondary">{blurb}</p>
      <p className="flex flex-wrap items-baseline gap-x-2">
        {price !== undefined && (
          <span className="text-2xl font-semibold">
            <RollingNumber value={price} />
          </span>
        )}
        <span className="text-meta">{note}</span>
      </p>
      <div>{action}</div>
      <div className="text-sm">
        <p className="font-semibold">{credits}</p>
        {estimates && (
          <ul className="mt-2 list-disc ps-5 text-fg-secondary">
            {estimates.map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        )}
      </div>
      <div className="text-sm">
        {includes !== undefined && <p className="mb-2 font-semibold">{includes}</p>}
        <ul className="grid gap-1.5">
          {features.map((line) => (
            <li key={line} className="flex gap-2 text-fg-secondary">
              <CheckIcon size={iconSize.md} aria-hidden className="mt-0.5 shrink-0" />
              {line}
            </li>
          ))}
        </ul>
      </div>
    </section>
  );
}

export function MostPopularChip() {
  return (
    <Badge tone="accent" size="lg">
      <PopularIcon className="fill-current" aria-hidden />
      Most popular
    </Badge>
  );
}
