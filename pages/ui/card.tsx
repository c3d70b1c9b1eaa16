/*
 * Draws cards and the pieces set inside them, and a button in the shape of a card that opens a
 * result. The pieces hold no state and pass nothing to each other; they fit together through CSS,
 * by the --card-pad padding and the width of the nearest size container. The status header and the
 * result button build on the title and text pieces and hand their facts to MetaFacts.
 */
import type { VariantProps } from "class-variance-authority";
import type { ComponentProps, ReactNode } from "react";
import { cardVariants } from "./card-variants.ts";
import { cn } from "./class-names.ts";
import { ChevronRightIcon, iconSize } from "./icons.tsx";
import { MetaFacts, type OptionalFact } from "./meta-facts.tsx";
import { ShimmerText } from "./shimmer-text.tsx";
import { StateGlyph, type TaskState } from "./state-glyph.tsx";

type CardOptions = VariantProps<typeof cardVariants>;

interface CardProps extends ComponentProps<"div"> {
  readonly surface?: NonNullable<CardOptions["surface"]>;
  readonly padding?: NonNullable<CardOptions["padding"]>;
  readonly variant?: NonNullable<CardOptions["variant"]>;
  /**
   * There is no false case, because the variants define classes for true alone. It changes the
   * look and nothing else: the element stays a div, so role, focus and key handling are up to the
   * caller.
   */
  readonly pressable?: true | undefined;
}

/** The framed surface on which work shows. */
export function Card({ surface, padding, variant, pressable, className, ...rest }: CardProps) {
  // The caller's className goes through cardVariants instead of the spread, which would replace
  // the card's classes. An omitted variant leaves data-variant off the element, even though the
  // styles then fall back to box.
  return (
    <div
      data-variant={variant}
      className={cardVariants({ surface, padding, variant, pressable, className })}
      {...rest}
    />
  );
}

interface CardTitleProps {
  readonly children: ReactNode;
  /** A version chip or picker beside the title. */
  readonly version?: ReactNode;
  readonly className?: string;
}

export function CardTitle({ children, version, className }: CardTitleProps) {
  // With a version the className moves from the heading to the row around both. A null version
  // counts as given and still makes the row.
  if (version === undefined) {
    return <h3 className={cn("truncate text-row-title", className)}>{children}</h3>;
  }
  return (
    <div className={cn("flex min-w-0 items-center gap-2", className)}>
      <h3 className="truncate text-row-title">{children}</h3>
      {version}
    </div>
  );
}

/** A title over its facts. */
export function CardText({
  children,
  className,
}: {
  readonly children: ReactNode;
  readonly className?: string;
}) {
  // Without min-w-0 a flex child doesn't shrink below its content, and long titles inside would
  // push the row wider instead of being cut.
  return <div className={cn("flex min-w-0 flex-col gap-0.5", className)}>{children}</div>;
}

export function CardDescription({ children }: { readonly children: ReactNode }) {
  return <p className="text-sm text-fg-secondary">{children}</p>;
}

/** Pictures that reach the card's upper edges. The card's own corners clip them. */
export function CardMedia({ children }: { readonly children: ReactNode }) {
  // The negative margins cancel the card's padding at the top and sides, so they fit a card padded
  // with the same --card-pad variable.
  return (
    <div className="-mx-(--card-pad) -mt-(--card-pad) mb-1 *:rounded-none *:shadow-none">{children}</div>
  );
}

/** What can be done with the card, after a line of facts if there is one. */
export function CardFooter({
  children,
  className,
}: {
  readonly children: ReactNode;
  readonly className?: string;
}) {
  // A direct p child takes the free width and keeps the buttons at the end. In a narrow container
  // the row wraps and the p fills a line of its own; this needs a size container around the
  // footer, which box and unfolded cards don't make.
  return (
    <div
      className={cn(
        "mt-1 flex items-center justify-end gap-2 [&>p]:min-w-0 [&>p]:flex-1",
        "@max-md:flex-wrap @max-md:[&>p]:basis-full",
        className,
      )}
    >
      {children}
    </div>
  );
}

interface CardKindHeaderProps {
  readonly icon: ReactNode;
  readonly kind: ReactNode;
  readonly model?: ReactNode;
  readonly badge?: ReactNode;
  readonly actions?: ReactNode;
}

/** What a result is, and what made it. */
export function CardKindHeader({ icon, kind, model, badge, actions }: CardKindHeaderProps) {
  // The negative margins let buttons be taller than the line without stretching it: a 32px button
  // less 6px above and below counts as 20px, just the min-h-5 of the row. A null model would still
  // draw the dot, as the check is for undefined.
  return (
    <div className="flex min-h-5 items-center gap-2 text-meta [&>.lucide]:size-4">
      {icon}
      <span className="shrink-0 font-medium text-fg">{kind}</span>
      {model !== undefined && (
        <span className="truncate">
          <span aria-hidden className="me-1.5">
            ·
          </span>
          {model}
        </span>
      )}
      {badge}
      {actions !== undefined && <span className="-my-1.5 ms-auto -me-1.5 flex shrink-0">{actions}</span>}
    </div>
  );
}

interface CardStatusHeaderProps {
  readonly state?: TaskState | undefined;
  readonly title: ReactNode;
  /** The state in words, where there is room: "Needs you". */
  readonly corner?: ReactNode;
  readonly facts?: readonly OptionalFact[] | undefined;
}

/** What a run or a question is about, and how it stands. */
export function CardStatusHeader({ state, title, corner, facts }: CardStatusHeaderProps) {
  // The glyph gets no label here. The corner has a fixed width, so titles end at the same place
  // whatever its words are. Facts are indented to line up with the title when a glyph stands
  // before it, and start at the edge otherwise.
  return (
    <>
      <div className="flex min-h-7 items-center gap-2">
        {state && <StateGlyph state={state} label={false} />}
        <CardTitle className="min-w-0 flex-1">{title}</CardTitle>
        {corner !== undefined && (
          <span className="w-26 shrink-0 truncate text-end text-meta max-[480px]:hidden">{corner}</span>
        )}
      </div>
      {facts && <MetaFacts facts={facts} className={cn("-mt-2", state && "ps-6")} />}
    </>
  );
}

/**
 * The button's own title attribute is a string, so it is taken out to make room for a title that
 * can be any node.
 */
interface WorkResultReferenceProps extends Omit<ComponentProps<"button">, "title" | "children"> {
  readonly thumb: ReactNode;
  readonly title: ReactNode;
  readonly facts: readonly OptionalFact[];
  /** What is being done to the result right now. */
  readonly working?: string | undefined;
  /** In the size of the text around it. */
  readonly body?: boolean;
}

/** A result of the agent's work, to be opened. */
export function WorkResultReference({
  thumb,
  title,
  facts,
  working,
  body = false,
  className,
  "aria-current": current,
  ...rest
}: WorkResultReferenceProps) {
  // Other values of aria-current, such as "page", still reach the button but don't add the
  // "Showing" fact. The ring in the pressable classes likewise answers to true alone.
  const isShowing = current === true || current === "true";
  return (
    <button
      type="button"
      aria-current={current}
      className={cn(
        cardVariants({ variant: "ui", pressable: true }),
        "work-result-reference w-full max-w-105",
        className,
      )}
      {...rest}
    >
      <span
        aria-hidden
        data-drag-picture
        className="relative grid aspect-4/3 w-18 shrink-0 grid-rows-1 place-items-center overflow-hidden rounded-lg bg-fill [&>img]:size-full [&>img]:object-cover"
      >
        {thumb}
      </span>
      <CardText className="flex-1">
        <span className={cn("line-clamp-2 wrap-anywhere", body ? "text-base font-medium" : "text-row-title")}>
          {title}
        </span>
        <span className="flex min-w-0 items-baseline gap-2">
          <MetaFacts facts={[...facts, isShowing && "Showing"]} body={body} />
          {working !== undefined && (
            <ShimmerText className={cn("shrink-0", body ? "text-sm" : "text-xs")}>{working}</ShimmerText>
          )}
        </span>
      </CardText>
      <ChevronRightIcon aria-hidden size={iconSize.md} className="text-fg-secondary in-disabled:hidden" />
    </button>
  );
}
