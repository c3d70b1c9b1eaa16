import { escaped } from "./elements.ts";
import { duration, price } from "./formats.ts";
import { kindNames } from "./kinds.ts";

/** One entry of a fact line. Priority 0 always shows; of the others the highest leaves a narrow line first. */
export type Fact = string | { readonly t: string | number; readonly p?: number };
export type Facts = readonly (Fact | null | undefined | false)[];

interface Thing {
  readonly kind?: string;
  readonly duration?: number;
  readonly size?: string;
  readonly format?: string;
  readonly version?: string | number;
  readonly price?: number;
  readonly state?: string;
}

export function factsOf(thing: Thing): Fact[] {
  const { kind, duration: seconds, size, format, version, price: usd, state } = thing;
  return [
    kind && { t: kindNames[kind] ?? kind, p: 0 },
    typeof seconds === "number" && { t: duration(seconds), p: 1 },
    size && { t: size, p: 3 },
    format && { t: format, p: 2 },
    version && { t: `v${version}`, p: 1 },
    typeof usd === "number" && { t: price(usd), p: 1 },
    state && { t: state, p: 0 },
  ].filter((fact) => typeof fact === "object");
}

export function factSpans(given: Facts | Thing): string {
  const facts = isList(given) ? given.filter(isFact) : factsOf(given);
  return facts
    .map((fact, place) => {
      const { t, p = 1 } =
        typeof fact === "string" ? { t: fact, p: priorityOf(fact, place, facts.length) } : fact;
      return `<span data-p="${p}">${withWholeUnits(String(t))}</span>`;
    })
    .join("");
}

function isFact(fact: Facts[number]): fact is Fact {
  return Boolean(fact);
}

function isList(given: Facts | Thing): given is Facts {
  return Array.isArray(given);
}

const sizeOrResolution = /\d ?× ?\d|^\d{3,4}p$/;

function priorityOf(text: string, place: number, count: number): number {
  if (place === 0) return 0;
  if (sizeOrResolution.test(text)) return 3;
  return place === count - 1 ? 1 : 2;
}

/** A number never parts from its unit at the end of a line. */
function withWholeUnits(text: string): string {
  return text.replace(/(\d) (?=[^\s\d])/g, "$1\u00a0");
}

/** Hides facts, the least important and last first, until the line holds the others. */
export function fitFacts(line: HTMLElement): void {
  const facts = [...line.children] as HTMLElement[];
  for (const fact of facts) fact.hidden = false;
  const fits = () => line.scrollWidth <= line.clientWidth + 1;
  if (getComputedStyle(line).whiteSpace !== "nowrap" || fits()) return;
  const priority = (fact: HTMLElement) => Number(fact.dataset["p"] ?? 1);
  const leaving = facts
    .filter((fact) => priority(fact) > 0)
    .toReversed()
    .toSorted((one, other) => priority(other) - priority(one));
  for (const fact of leaving) {
    fact.hidden = true;
    if (fits()) return;
  }
}

/** A file name in two parts: the first can be cut, the second keeps the end readable. */
export function splitName(name: string, split = true): string {
  const dot = name.lastIndexOf(".");
  const tail = dot > 0 ? Math.max(8, name.length - dot + 6) : 8;
  if (name.length <= tail + 4) return split ? `<span>${escaped(name)}</span><span></span>` : name;
  return `<span>${escaped(name.slice(0, -tail))}</span><span>${escaped(name.slice(-tail))}</span>`;
}
