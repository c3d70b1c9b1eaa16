/*
 * Feeds SVG text to the parser and compares what is left in a compact notation. The last tests
 * hold the limit on shapes and the time that hostile or broken input may take.
 */
import { expect, test } from "vitest";
import { parseSketchSvg, type SketchShape } from "./parse-sketch.ts";

/** What is left of a sketch, in short. */
function told(shapes: readonly SketchShape[]): string {
  return shapes
    .map(({ tag, attributes, text, children }) => {
      // Attributes appear in the order in which they were written, so the expected strings depend
      // on it.
      const own = Object.entries(attributes).map(([name, value]) => ` ${name}=${value}`);
      return `${tag}${own.join("")}${text && ` "${text}"`}${children.length ? ` (${told(children)})` : ""}`;
    })
    .join(", ");
}

// In the first case both unknown entities turn into nothing, also the one named like a property
// that every object inherits, and the space around the 5 is trimmed.
test.each([
  [
    "a drawing",
    `<svg><g fill='tint'><rect x="4" y=" 5 "/></g><text x="1">A &amp; B&nbsp;&constructor;</text></svg>`,
    `g fill=tint (rect x=4 y=5), text x=1 "A & B"`,
  ],
  [
    "scripts, styles and handlers",
    `<script>alert(1)</script><circle r="4" onclick="x()" style="fill:red"/>`,
    "circle r=4",
  ],
  [
    "addresses in any place",
    `<path d="M0 0" fill="url(https://a.example/#a)"/><image href="https://a.example"/><rect transform="skewX(4)"/>`,
    "path d=M0 0, rect",
  ],
  [
    "what a refused element holds",
    `<a><rect/><text>x</text></a><rect><circle/></rect><line x1="1"/>`,
    "rect, line x1=1",
  ],
  [
    "comments and CDATA, also without an end",
    `<!-- <rect/> --><line/><![CDATA[ <rect/> ]]><!-- <line/>`,
    "line",
  ],
  ["an unfinished text", `<line/><text>Half`, "line"],
])("of %s only harmless shapes are left", (_name, svg, left) => {
  expect(told(parseSketchSvg(svg))).toBe(left);
});

test("a sketch keeps its first 60 shapes", () => {
  expect(parseSketchSvg("<line/>".repeat(61))).toHaveLength(60);
});

/**
 * Far beyond the 32 characters that the parser reads of a name.
 */
const long = "a".repeat(80_000);

test.each([
  ["a value that almost fits", `<rect transform="${"scale(1)  ".repeat(5000)}x"/>`],
  ["elements without an end", "<a ".repeat(100_000)],
  ["an element with a very long name", `<${long}`],
  ["an attribute with a very long name", `<rect ${long}>`],
])("%s is read at once", (_name, svg) => {
  // Processor time in microseconds, so the limit is half a second and waiting for other processes
  // doesn't count.
  const start = process.cpuUsage();
  parseSketchSvg(svg);
  expect(process.cpuUsage(start).user).toBeLessThan(500_000);
});
