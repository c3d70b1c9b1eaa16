import { drawingLimits } from "~/pages/base/drawing-limits.ts";

/** What an element comes to with all that is in it, also by reference. */
interface Drawn {
  readonly shapes: number;
  /** Corners of lines, on each of which a marker is drawn. */
  readonly corners: number;
}

/** A mask or a filter is drawn on a picture of its own, as large as the drawing. */
const shapesOfMask = 10;
const shapesOfFilterStep = 10;
/** Looks at all that is around each point. */
const shapesOfMorphology = 1000;
/** How often an element may be compared with a rule of the drawing's styles. */
const styleComparisons = 10_000_000;

/**
 * Whether an SVG comes to more than the page can draw. What is in it once may be used many times, by what itself is used
 * many times.
 */
export function isIntricateSvg(text: string): boolean {
  const drawing = new DOMParser().parseFromString(text, "image/svg+xml");
  try {
    return new SvgMeasure(drawing).of(drawing.documentElement).shapes > drawingLimits.svg.shapes;
  } catch {
    // It has too many styles, or elements that refer to each other in too long a chain.
    return true;
  }
}

class SvgMeasure {
  readonly #known = new Map<Element, Drawn>();
  readonly #drawing: Document;
  readonly #styled: ReadonlyMap<Element, readonly string[]>;

  constructor(drawing: Document) {
    this.#drawing = drawing;
    this.#styled = styledReferences(drawing);
  }

  of(element: Element): Drawn {
    const known = this.#known.get(element);
    if (known) return known;
    // What refers to itself isn't drawn.
    this.#known.set(element, { shapes: 0, corners: 0 });
    const line = element.getAttribute("d") ?? element.getAttribute("points") ?? "";
    const parts = [...element.children].map((child) => this.of(child));
    const targets = this.#referencesOf(element);
    const used = targets.filter(({ localName }) => !paints.has(localName)).map((target) => this.of(target));
    const corners = sum([...parts, ...used].map((part) => part.corners)) + 2 + line.length / 2;
    const painted = targets.map((target) => this.#painted(target, corners));
    const shapes = 1 + sum([...parts, ...used].map((part) => part.shapes)) + sum(painted);
    const drawn = { shapes, corners };
    this.#known.set(element, drawn);
    return drawn;
  }

  /** What a reference from an element's style adds to it. */
  #painted(target: Element, corners: number): number {
    switch (target.localName) {
      case "marker":
        return this.of(target).shapes * corners;
      case "mask":
        return this.of(target).shapes * shapesOfMask;
      case "filter":
        return this.#filter(target);
      default:
        return 0;
    }
  }

  /** Each step is drawn anew for every other that takes it in. */
  #filter(filter: Element): number {
    const results = new Map<string | null, number>();
    let last = 0;
    for (const step of filter.children) {
      const inputs = [step, ...step.children].flatMap((part) => [
        part.getAttribute("in"),
        part.getAttribute("in2"),
      ]);
      const own = step.localName === "feMorphology" ? shapesOfMorphology : shapesOfFilterStep;
      const given = inputs.filter((input) => input !== null).map((input) => results.get(input) ?? 0);
      last = own + this.of(step).shapes + (given.length > 0 ? sum(given) : last);
      results.set(step.getAttribute("result"), last);
    }
    return last;
  }

  #referencesOf(element: Element): readonly Element[] {
    const ids = [...element.attributes].flatMap(({ localName, value }) =>
      localName === "href" && value.startsWith("#") ? [value.slice(1)] : referencesIn(value),
    );
    return [...ids, ...(this.#styled.get(element) ?? [])]
      .map((id) => this.#drawing.getElementById(id))
      .filter((target) => target !== null);
  }
}

/** They are drawn in ways of their own, and colours cost nothing. */
const paints: ReadonlySet<string> = new Set(["marker", "mask", "filter", "linearGradient", "radialGradient"]);

function styledReferences(drawing: Document): ReadonlyMap<Element, readonly string[]> {
  const found = new Map<Element, string[]>();
  const { length } = drawing.querySelectorAll("*");
  let compared = 0;
  for (const { textContent } of drawing.querySelectorAll("style")) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent);
    for (const rule of sheet.cssRules) {
      const ids = referencesIn(rule.cssText);
      if (ids.length === 0 || !(rule instanceof CSSStyleRule)) continue;
      compared += length;
      if (compared > styleComparisons) throw new RangeError("The drawing has too many styles.");
      for (const element of drawing.querySelectorAll(rule.selectorText))
        found.set(element, [...(found.get(element) ?? []), ...ids]);
    }
  }
  return found;
}

function referencesIn(style: string): readonly string[] {
  return [...style.matchAll(/url\(\s*["']?#([^"')]+)/g)].map(([, id]) => id!);
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}
