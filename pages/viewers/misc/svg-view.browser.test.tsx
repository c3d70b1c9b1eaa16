import "~/pages/ui/styles.css";
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { SvgView } from "./svg-view.tsx";

const drawing = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 10"><path d="M0 0h30v10z"/></svg>';

test("draws an SVG in its own shape, and says when it can't", async () => {
  const { rerender } = render(
    <div style={{ width: 300, height: 300 }}>
      <SvgView text={drawing} name="logo.svg" />
    </div>,
  );
  expect(screen.getByRole("status").textContent).toBe("Opening logo.svg…");
  await expect.poll(() => screen.queryByRole("status")).toBeNull();
  const { width, height } = screen.getByRole("img", { name: "logo.svg" }).getBoundingClientRect();
  expect(width / height).toBeCloseTo(3, 1);

  rerender(<SvgView text="<svg" name="logo.svg" />);
  const alert = await screen.findByRole("alert");
  expect(alert.textContent).toBe("logo.svg can’t be drawn. Its code may still show it.");
});

/** Five kinds of things, each of which uses the one before it eight times. */
const nested = (first: string, next: (before: string, id: string) => string) =>
  [1, 2, 3, 4, 5].map((level) => next(`n${level - 1}`, `n${level}`)).reduce((all, one) => all + one, first);

test.each([
  [
    "shapes that use others",
    nested(
      '<g id="n0"><path/></g>',
      (before, id) => `<g id="${id}">${`<use href="#${before}"/>`.repeat(8)}</g>`,
    ),
  ],
  [
    "masks within masks, by style",
    `<style>${[0, 1, 2, 3, 4, 5].map((level) => `.n${level} { mask: url("#n${level}") }`).join("")}</style>
    ${nested('<mask id="n0"><rect/></mask>', (before, id) => `<mask id="${id}">${`<rect class="${before}"/>`.repeat(8)}</mask>`)}
    <rect class="n5"/>`,
  ],
  [
    "a filter that blends its own results",
    `<filter id="f"><feFlood result="r0"/>${Array.from({ length: 25 }, (_, step) => `<feBlend in="r${step}" in2="r${step}" result="r${step + 1}"/>`).join("")}</filter><rect filter="url(#f)"/>`,
  ],
  [
    "markers on every corner",
    `<marker id="m">${"<rect/>".repeat(300)}</marker><g marker-mid="url(#m)"><path d="M0 0${"L1 1".repeat(2000)}"/></g>`,
  ],
  ["hundreds of blurred shapes", '<g style="filter: blur(9px)"><path/></g>'.repeat(500)],
  ["millions of dashes", '<g stroke-dasharray="0 .0001"><path d="M0 0H999"/></g>'],
  ["thousands of shapes that move", '<path><animate attributeName="d"/></path>'.repeat(4000)],
])("%s aren't drawn", async (_, content) => {
  render(<SvgView text={`<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`} name="logo.svg" />);
  expect(screen.getByRole("alert").textContent).toContain("can’t be drawn");
});

test("an illustration with thousands of shapes, colours and shadows is drawn", async () => {
  const shape = '<path class="a" d="M0 0L9 9"/>';
  render(
    <SvgView
      text={`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 10">
        <style>.a { fill: url(#g) }</style><linearGradient id="g"><stop/><stop/></linearGradient>
        <clipPath id="c"><path d="M0 0h9v9"/></clipPath>
        <filter id="f"><feFlood/><feOffset/><feGaussianBlur/><feBlend in="SourceGraphic"/></filter>
        <circle r="9" pathLength="1" stroke-dasharray=".1"/><path d="M0 0H900" stroke-dasharray="4 2"/>
        ${`<g clip-path="url(#c)">${shape.repeat(50)}</g>`.repeat(100)}<g filter="url(#f)">${shape}</g></svg>`}
      name="logo.svg"
    />,
  );
  await expect.poll(() => screen.queryByRole("status")).toBeNull();
  expect(screen.queryByRole("alert")).toBeNull();
});
