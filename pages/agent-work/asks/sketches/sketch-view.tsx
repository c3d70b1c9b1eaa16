/*
 * Turns an agent's SVG text into React elements. The text is parsed into plain shapes, which are
 * then drawn recursively: each group hands its paint down, so that a shape gets defaults only for
 * what neither it nor a group around it sets. One counter runs through the whole recursion and
 * gives the shapes their turn when they appear one after the other.
 */
import { createElement, type CSSProperties, memo, type ReactNode, useMemo } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { parseSketchSvg, sketchPalette, type SketchShape } from "./parse-sketch.ts";
import "./sketch.css";

/** Whether the lines appear as if drawn: not at all, one after the other, or as they arrive. */
export type DrawMode = "none" | "whole" | "live";

interface SketchViewProps {
  readonly svg: string;
  readonly draw?: DrawMode;
  /** The agent hasn't finished it. */
  readonly drawing?: boolean;
}

type Attributes = Readonly<Record<string, string>>;

/**
 * Opacity and transform are missing because SVG applies them to a group as a whole and doesn't
 * pass them on.
 */
const inherited = [
  "fill",
  "stroke",
  "stroke-width",
  "stroke-dasharray",
  "stroke-linecap",
  "stroke-linejoin",
] as const;
const widestStroke = 4;

/** A small drawing of an agent's, in the colours of the theme. */
export const SketchView = memo(function SketchView({ svg, draw = "none", drawing = false }: SketchViewProps) {
  return (
    <span className={cn("work-sketch", drawing && "shimmer")}>
      <DrawnApart item={svg} instead={null}>
        <Drawing svg={svg} draw={draw} />
      </DrawnApart>
    </span>
  );
});

function Drawing({ svg, draw }: Required<Pick<SketchViewProps, "svg" | "draw">>) {
  const shapes = useMemo(() => parseSketchSvg(svg), [svg]);
  // New for each render, so that counting starts at 0 again.
  const order = { next: 0 };
  return (
    <svg aria-hidden viewBox="0 0 160 100" strokeLinecap="round" strokeLinejoin="round" fontFamily="inherit">
      {shapes.map((shape, index) => drawShape(shape, { index, around: {}, draw, order }))}
    </svg>
  );
}

interface Place {
  /**
   * Also serves as the React key: as long as shapes are only added at the end, the earlier ones
   * keep their elements.
   */
  readonly index: number;
  /** What the groups around it paint with. */
  readonly around: Attributes;
  readonly draw: DrawMode;
  /**
   * An object rather than a number, because nested calls have to advance the same count.
   */
  readonly order: { next: number };
}

function drawShape(shape: SketchShape, { index, around, draw, order }: Place): ReactNode {
  const { tag, attributes, text, children } = shape;
  // Holds the names of the palette, not yet the colours; the shape's own values win over those of
  // its groups.
  const paint = { ...around, ...pick(attributes, inherited) };
  // Groups take a number too: a group at 0 with two shapes gives them 1 and 2, and what follows
  // gets 3.
  const place = draw === "whole" ? order.next++ : 0;
  const isGroup = tag === "g";
  // Dashed lines fade in instead. With a path length of 1, dashes are measured against the whole
  // line, which would spoil a pattern such as "4 2".
  const isStroked = (paint["stroke"] ?? "none") !== "none" && !paint["stroke-dasharray"];
  const properties = {
    key: index,
    ...namesForReact({ ...defaultsOf(tag, attributes, paint), ...shownAttributes(attributes) }),
    ...(draw !== "none" &&
      !isGroup && {
        className: isStroked ? "work-sketch-draw" : "work-sketch-fade",
        style: { "--i": place } as CSSProperties,
        ...(isStroked && { pathLength: 1 }),
      }),
  };
  if (tag === "text") return createElement(tag, properties, text);
  // The parser accepts children only within groups, so nothing is lost here.
  if (!isGroup) return createElement(tag, properties);
  const drawn = children.map((child, at) => drawShape(child, { index: at, around: paint, draw, order }));
  return createElement(tag, properties, drawn);
}

/**
 * Replaces palette names by theme colours and limits sizes: a stroke width of 9 becomes 4.
 */
function shownAttributes(attributes: Attributes): Attributes {
  const { fill, stroke, "stroke-width": width, "font-size": fontSize } = attributes;
  return {
    ...attributes,
    ...(fill && { fill: sketchPalette[fill] ?? "none" }),
    ...(stroke && { stroke: sketchPalette[stroke] ?? "none" }),
    ...(width && { "stroke-width": String(Math.min(Number(width), widestStroke)) }),
    ...(fontSize && { "font-size": String(clamp(Number(fontSize), 6, 24)) }),
  };
}

/**
 * A default written on a shape would override what it inherits. In a group filled with "tint", a
 * plain rect therefore gets no fill of its own, but does get a width of 1.25 and corners of 2.
 * Groups get no defaults, since their children would inherit them.
 */
function defaultsOf(tag: string, attributes: Attributes, paint: Attributes): Attributes {
  if (tag === "g") return {};
  if (tag === "text")
    return { "font-weight": "500", "font-size": "9", ...(!paint["fill"] && { fill: sketchPalette["ink"]! }) };
  return {
    ...(!paint["fill"] && { fill: "none" }),
    ...(!paint["stroke-width"] && { "stroke-width": "1.25" }),
    ...(tag === "rect" && !attributes["rx"] && { rx: "2" }),
  };
}

function pick(attributes: Attributes, names: readonly string[]): Attributes {
  return Object.fromEntries(Object.entries(attributes).filter(([name]) => names.includes(name)));
}

/**
 * React expects "stroke-width" as "strokeWidth".
 */
function namesForReact(attributes: Attributes): Attributes {
  return Object.fromEntries(
    Object.entries(attributes).map(([name, value]) => [
      name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase()),
      value,
    ]),
  );
}
