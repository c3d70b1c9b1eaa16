import { drawingLimits } from "~/pages/base/drawing-limits.ts";

/** What an element comes to with all that is in it, also by reference. */
interface Drawn {
  readonly shapes: number;
  /** Corners of lines, on each of which a marker is drawn. */
  readonly corners: number;
  /** Of all lines, at the most. */
  readonly length: number;
}

/** A mask or a filter is drawn on a picture of its own, as large as the drawing. */
const shapesOfMask = 10;
const shapesOfFilterStep = 10;
const shapesOfBlur = 200;
/** Looks at all that is around each point. */
const shapesOfMorphology = 1000;
const dashesOfShape = 10;
/** A drawing that moves is drawn anew for each frame. */
const framesOfMoving = 10;
/** How often an element may be compared with a rule of the drawing's styles. */
const styleComparisons = 10_000_000;

/**
 * Whether an SVG comes to more than the page can draw. What is in it once may be used many times, by what itself is used
 * many times.
 */
export function isIntricateSvg(text: string): boolean {
  const drawing = new DOMParser().parseFromString(text, "image/svg+xml");
  try {
    const { shapes } = new SvgMeasure(drawing).of(drawing.documentElement);
    return shapes * (isMoving(drawing) ? framesOfMoving : 1) > drawingLimits.svg.shapes;
  } catch {
    // It has too many styles, or elements that refer to each other in too long a chain.
    return true;
  }
}

class SvgMeasure {
  readonly #known = new Map<Element, Drawn>();
  readonly #drawing: Document;
  /** What the drawing's rules say of an element. */
  readonly #rules: ReadonlyMap<Element, string>;

  constructor(drawing: Document) {
    this.#drawing = drawing;
    this.#rules = costlyRules(drawing);
  }

  of(element: Element): Drawn {
    const known = this.#known.get(element);
    if (known) return known;
    // What refers to itself isn't drawn.
    this.#known.set(element, { shapes: 0, corners: 0, length: 0 });
    const line = element.getAttribute("d") ?? element.getAttribute("points") ?? "";
    const style = this.#styleOf(element);
    const targets = this.#targetsOf(element, style);
    const parts = [
      ...[...element.children].map((child) => this.of(child)),
      ...targets.filter(({ localName }) => !paints.has(localName)).map((target) => this.of(target)),
    ];
    const corners = sum(parts.map((part) => part.corners)) + 2 + line.length / 2;
    const length = sum(parts.map((part) => part.length)) + lengthOf(element, line);
    const shapes =
      1 +
      sum(parts.map((part) => part.shapes)) +
      sum(targets.map((target) => this.#painted(target, corners))) +
      [...style.matchAll(/\b(?:blur|drop-shadow)\(/g)].length * shapesOfBlur +
      dashesIn(style, length) / dashesOfShape;
    const drawn = { shapes, corners, length };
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
      const own = shapesOfStep[step.localName] ?? shapesOfFilterStep;
      const given = inputs.filter((input) => input !== null).map((input) => results.get(input) ?? 0);
      last = own + this.of(step).shapes + (given.length > 0 ? sum(given) : last);
      results.set(step.getAttribute("result"), last);
    }
    return last;
  }

  #styleOf(element: Element): string {
    const own = [...element.attributes].map(({ localName, value }) => `${localName}:${value}`);
    return [...own, this.#rules.get(element)].join(";");
  }

  #targetsOf(element: Element, style: string): readonly Element[] {
    const links = [...element.attributes]
      .filter(({ localName, value }) => localName === "href" && value.startsWith("#"))
      .map(({ value }) => value.slice(1));
    const painted = [...style.matchAll(/url\(\s*["']?#([^"')]+)/g)].map(([, id]) => id!);
    return [...links, ...painted]
      .map((id) => this.#drawing.getElementById(id))
      .filter((target) => target !== null);
  }
}

const shapesOfStep: Readonly<Record<string, number>> = {
  feMorphology: shapesOfMorphology,
  feGaussianBlur: shapesOfBlur,
  feDropShadow: shapesOfBlur,
};

/** They are drawn in ways of their own, and colours cost nothing. */
const paints: ReadonlySet<string> = new Set(["marker", "mask", "filter", "linearGradient", "radialGradient"]);

function costlyRules(drawing: Document): ReadonlyMap<Element, string> {
  const found = new Map<Element, string>();
  const { length } = drawing.querySelectorAll("*");
  let compared = 0;
  for (const { textContent } of drawing.querySelectorAll("style")) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent);
    for (const rule of sheet.cssRules) {
      if (!(rule instanceof CSSStyleRule) || !/url\(|blur\(|drop-shadow\(|dasharray/.test(rule.cssText))
        continue;
      compared += length;
      if (compared > styleComparisons) throw new RangeError("The drawing has too many styles.");
      for (const element of drawing.querySelectorAll(rule.selectorText))
        found.set(element, `${found.get(element) ?? ""};${rule.style.cssText}`);
    }
  }
  return found;
}

function isMoving(drawing: Document): boolean {
  const styles = [...drawing.querySelectorAll("style")].map(({ textContent }) => textContent);
  return (
    drawing.querySelector("animate, animateMotion, animateTransform, set") !== null ||
    styles.some((text) => text.includes("@keyframes"))
  );
}

/** A line says itself how long it counts as, or is no longer than all of its numbers together. */
function lengthOf(element: Element, line: string): number {
  const told = Number(element.getAttribute("pathLength"));
  const places = ["x1", "y1", "x2", "y2", "width", "height", "r", "rx", "ry"].map((name) =>
    element.getAttribute(name),
  );
  return told || sum(numbersIn([line, ...places].join(" "))) * 2;
}

function dashesIn(style: string, length: number): number {
  const dashes = [...style.matchAll(/stroke-dasharray:([^;]*)/g)].map(([, list]) => sum(numbersIn(list!)));
  return sum(dashes.filter((dash) => dash > 0).map((dash) => length / dash));
}

function numbersIn(text: string): readonly number[] {
  return (text.match(/[\d.]+(?:e[+-]?\d+)?/gi) ?? []).map((number) => Number(number) || 0);
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}
