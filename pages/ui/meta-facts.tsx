import type { ComponentProps } from "react";
import { cn } from "./class-names.ts";
import { formatCreditPrice, formatDuration, type Range } from "./format.ts";

/** A short text about a piece of work. The higher its priority, the earlier it goes when room is short. */
type Fact = string | { readonly text: string; readonly priority: number };
/** A fact under a condition: what is false or empty is left out. */
export type OptionalFact = Fact | false | undefined | null;

interface MetaFactsProps extends Omit<ComponentProps<"p">, "children" | "ref"> {
  readonly facts: readonly OptionalFact[];
  readonly tone?: "danger" | undefined;
  /** In the size and place of a sentence rather than of a caption. */
  readonly body?: boolean | undefined;
}

/** Facts on one line, which gives up the least important ones when it gets narrow. */
export function MetaFacts({ facts, tone, body = false, className, ...rest }: MetaFactsProps) {
  const kept = keepFacts(facts);
  const texts = kept.map(({ text }) => text);
  return (
    <p
      // With other facts, React makes a new element, and the `ref` measures it.
      key={`${tone}\n${texts.join("\n")}`}
      ref={followRoom}
      data-wraps={tone ? "" : undefined}
      className={cn(
        "tabular-nums",
        body ? "text-sm text-fg-tertiary" : "text-meta",
        tone ? "wrap-anywhere" : "truncate",
        tone === "danger" && "text-danger-fg",
        "[&>[data-fact]:not([hidden])~[data-fact]]:before:content-['_·_']",
        className,
      )}
      {...rest}
    >
      {kept.map(({ text, priority }, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- equal facts may stand side by side
        <span key={index} aria-hidden data-fact={priority}>
          {text}
        </span>
      ))}
      <span className="sr-only">{texts.join(", ")}</span>
    </p>
  );
}

const workKindLabels = {
  image: "Image",
  video: "Video",
  motion: "Motion",
  scene: "Previz",
  model: "3D",
  doc: "Doc",
  audio: "Audio",
  ui: "Page",
  set: "Set",
} as const;

type WorkKind = keyof typeof workKindLabels;

interface Work {
  readonly kind?: WorkKind | undefined;
  /** seconds */
  readonly duration?: number | undefined;
  /** a resolution or a file size */
  readonly size?: string | undefined;
  readonly format?: string | undefined;
  readonly version?: string | number | undefined;
  /** US dollars */
  readonly price?: number | Range | undefined;
  readonly state?: string | undefined;
}

/** The facts of a piece of work in their one order, with what matters least marked to go first. */
export function workFacts({
  kind,
  duration,
  size,
  format,
  version,
  price,
  state,
}: Work): readonly OptionalFact[] {
  return [
    kind && { text: workKindLabels[kind], priority: 0 },
    duration !== undefined && { text: formatDuration(duration), priority: 1 },
    size ? { text: size, priority: 3 } : false,
    format ? { text: format, priority: 2 } : false,
    version !== undefined && version !== "" && { text: `v${version}`, priority: 1 },
    price !== undefined && { text: formatCreditPrice(price), priority: 1 },
    state ? { text: state, priority: 0 } : false,
  ];
}

function keepFacts(
  facts: readonly OptionalFact[],
): readonly { readonly text: string; readonly priority: number }[] {
  const kept = facts.filter((fact) => fact && (typeof fact === "string" || fact.text)) as readonly Fact[];
  return kept.map((fact, index) => {
    const { text, priority } =
      typeof fact === "string" ? { text: fact, priority: factPriority(fact, index, kept.length) } : fact;
    // A number never parts from its unit.
    return { text: text.replace(/(?<=\d) (?=[^\s\d])/g, "\u00a0"), priority };
  });
}

function factPriority(text: string, index: number, count: number): number {
  if (index === 0) return 0;
  if (/^(?:\d+\s?×\s?\d+|\d{3,4}p)$/.test(text)) return 3;
  return index === count - 1 ? 1 : 2;
}

/** Lines by the element around them: there are many, and one observer serves them all. */
const lines = new Map<Element, Set<HTMLElement>>();
let observer: ResizeObserver | undefined;

/** Fits the line now and whenever its room or its font changes. Returns the function that stops it. */
function followRoom(line: HTMLElement | null): (() => void) | undefined {
  if (!line) return undefined;
  fit(line);
  const parent = line.parentElement;
  if (!parent || "wraps" in line.dataset) return undefined;
  observer ??= startObserver();
  const own = lines.get(parent) ?? new Set();
  if (own.size === 0) {
    lines.set(parent, own);
    observer.observe(parent);
  }
  own.add(line);
  return () => {
    own.delete(line);
    if (own.size > 0) return;
    lines.delete(parent);
    observer?.unobserve(parent);
  };
}

function startObserver(): ResizeObserver {
  document.fonts?.addEventListener("loadingdone", () => {
    for (const own of lines.values()) own.forEach(fit);
  });
  return new ResizeObserver((entries) => {
    for (const { target } of entries) lines.get(target)?.forEach(fit);
  });
}

/** Hides one fact at a time until the line fits. Works on the page itself, without a new render. */
function fit(line: HTMLElement): void {
  const facts = [...line.querySelectorAll<HTMLElement>("[data-fact]")];
  for (const fact of facts) fact.hidden = false;
  line.removeAttribute("title");
  if ("wraps" in line.dataset || !overflows(line, facts)) return;
  line.title = facts.map((fact) => fact.textContent).join(" · ");
  const leaving = facts
    .filter((fact) => priorityOf(fact) > 0)
    .toReversed()
    .toSorted((one, other) => priorityOf(other) - priorityOf(one));
  for (const fact of leaving) {
    fact.hidden = true;
    if (!overflows(line, facts)) return;
  }
}

function overflows(line: HTMLElement, facts: readonly HTMLElement[]): boolean {
  const last = facts.findLast((fact) => !fact.hidden);
  if (!last) return false;
  return last.getBoundingClientRect().right > line.getBoundingClientRect().right + 0.01;
}

function priorityOf(fact: HTMLElement): number {
  return Number(fact.dataset["fact"]);
}
