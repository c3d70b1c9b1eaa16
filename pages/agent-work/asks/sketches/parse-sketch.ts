/** One shape that an agent drew. */
export interface SketchShape {
  readonly tag: string;
  readonly attributes: Readonly<Record<string, string>>;
  readonly text: string;
  readonly children: readonly SketchShape[];
}

interface OpenShape extends SketchShape {
  text: string;
  readonly children: SketchShape[];
}

const sketchShapeLimit = 60;

const sketchElementAttributes: Readonly<Record<string, readonly string[]>> = {
  g: [],
  rect: ["x", "y", "width", "height", "rx", "ry"],
  circle: ["cx", "cy", "r"],
  ellipse: ["cx", "cy", "rx", "ry"],
  line: ["x1", "y1", "x2", "y2"],
  polyline: ["points"],
  polygon: ["points"],
  path: ["d"],
  text: ["x", "y", "font-size", "font-weight", "text-anchor"],
};

const sketchPaintAttributes: ReadonlySet<string> = new Set([
  "fill",
  "stroke",
  "stroke-width",
  "stroke-dasharray",
  "stroke-linecap",
  "stroke-linejoin",
  "opacity",
  "transform",
]);

/** The names by which sketches colour themselves, with the colours of the theme. */
export const sketchPalette: Readonly<Record<string, string>> = {
  ink: "var(--ui-fg)",
  muted: "var(--ui-fg-tertiary)",
  faint: "var(--ui-sketch-faint)",
  fill: "var(--ui-sketch-fill)",
  paper: "var(--ui-card)",
  accent: "var(--ui-accent)",
  tint: "var(--ui-sketch-tint)",
  none: "none",
};

const paletteName = new RegExp(`^(?:${Object.keys(sketchPalette).join("|")})$`);
const number = /^-?(?:\d+(?:\.\d+)?|\.\d+)$/;
const numbers = /^[\d.,\s-]*$/;
const sketchValueRules: Readonly<Record<string, RegExp>> = {
  d: /^[MLHVCSQTAZ\d.,\s+eE-]*$/i,
  points: numbers,
  "stroke-dasharray": numbers,
  transform: /^\s*(?:(?:translate|scale|rotate)\([\d.,\s-]*\)\s*)*$/,
  fill: paletteName,
  stroke: paletteName,
  "stroke-linecap": /^(?:round|butt|square)$/,
  "stroke-linejoin": /^(?:round|miter|bevel)$/,
  "text-anchor": /^(?:start|middle|end)$/,
  "font-weight": /^(?:400|500|600)$/,
};

const xmlEntities = new Map(Object.entries({ amp: "&", lt: "<", gt: ">", quot: '"', apos: "'" }));
const hiddenParts = /<!--[^]*?(?:-->|$)|<!\[CDATA\[[^]*?(?:\]\]>|$)/g;
// No known name is nearly as long. Without the limits, a text of one endless name would take seconds to read.
const tags = /<(\/?)([a-z][\w:-]{0,31})([^<>]*)>/gi;
const pairs = /(?<![\w:-])([a-z][\w:-]{0,31})\s*=\s*(?:"([^"]*)"|'([^']*)')/gi;

/** Reads SVG that an agent wrote, as far as it is known to be harmless: nothing else of it gets any further. */
export function parseSketchSvg(svg: string): readonly SketchShape[] {
  const source = svg.replace(hiddenParts, "");
  const shapes: SketchShape[] = [];
  /** What stands around the current place; nothing for an element that was refused. */
  const open: (OpenShape | undefined)[] = [];
  let count = 0;
  let readTo = 0;

  const place = (shape: SketchShape): void => {
    (open.at(-1)?.children ?? shapes).push(shape);
  };
  const close = (): void => {
    const closed = open.pop();
    if (closed?.tag === "text" && !open.includes(undefined)) place(closed);
  };

  for (const match of source.matchAll(tags)) {
    const [whole, slash, tag = "", rest = ""] = match;
    const around = open.at(-1);
    if (around?.tag === "text") around.text += decode(source.slice(readTo, match.index));
    readTo = match.index + whole.length;
    if (tag === "svg") continue;
    if (slash) {
      close();
      continue;
    }
    const isAlone = rest.trimEnd().endsWith("/");
    const isAccepted =
      Object.hasOwn(sketchElementAttributes, tag) &&
      count < sketchShapeLimit &&
      open.every((one) => one?.tag === "g");
    if (!isAccepted) {
      if (!isAlone) open.push(undefined);
      continue;
    }
    count += 1;
    const shape: OpenShape = { tag, attributes: sketchAttributes(tag, rest), text: "", children: [] };
    if (tag !== "text") place(shape);
    if (!isAlone) open.push(shape);
  }
  return shapes;
}

/** The attributes that the element may have, with values that can only be what they say. */
function sketchAttributes(tag: string, text: string): Readonly<Record<string, string>> {
  const kept: Record<string, string> = {};
  for (const [, name = "", quoted, single] of text.matchAll(pairs)) {
    const value = (quoted ?? single ?? "").trim();
    if (!sketchPaintAttributes.has(name) && !sketchElementAttributes[tag]!.includes(name)) continue;
    if ((sketchValueRules[name] ?? number).test(value)) kept[name] = value;
  }
  return kept;
}

function decode(text: string): string {
  return text.replace(/&([a-z]+);/gi, (_, name: string) => xmlEntities.get(name) ?? "");
}
