import "~/pages/ui/styles.css";
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { ColorSchemeContext } from "~/pages/base/theme.ts";
import { SvgView } from "./svg-view.tsx";

const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 10">${content}</svg>`;
const logo = svg('<path d="M0 0h30v10z"/>');

test("draws an SVG in its own shape, and says when it can't", async () => {
  const { rerender } = render(
    <div style={{ width: 300, height: 300 }}>
      <SvgView text={logo} name="logo.svg" />
    </div>,
  );
  expect(screen.getByRole("status").textContent).toBe("Opening logo.svg…");
  await expect.poll(() => screen.queryByRole("status")).toBeNull();
  const { width, height } = picture().getBoundingClientRect();
  expect(width / height).toBeCloseTo(3, 1);

  rerender(<SvgView text="<svg" name="logo.svg" />);
  const alert = await screen.findByRole("alert");
  expect(alert.textContent).toBe("logo.svg can’t be drawn. Its code may still show it.");
});

test("a drawing that would take minutes holds up nobody, and is given up", async () => {
  const nested = Array.from(
    { length: 9 },
    (_, level) => `<g id="n${level + 1}">${`<use href="#n${level}"/>`.repeat(10)}</g>`,
  );
  const heavy = svg(`<path id="n0" d="M0 0h9v9"/>${nested.join("")}`);
  const views = (text: string) => (
    <div style={{ width: 300, height: 300 }}>
      <SvgView text={heavy} name="heavy.svg" />
      <SvgView text={text} name="logo.svg" />
    </div>
  );
  const { rerender } = render(views(logo));
  await expect.poll(() => screen.getByRole("status").textContent).toBe("Opening heavy.svg…");
  expect((await screen.findByRole("alert")).textContent).toContain("heavy.svg can’t be drawn.");
  rerender(views(svg("<circle r='9'/>")));
  await expect.poll(() => screen.queryByRole("status")).toBeNull();
  expect(screen.getAllByRole("alert")).toHaveLength(1);
});

test("what moves goes on moving, in the colours of the theme, and is as sharp as there is room", async () => {
  const text = svg(`<style>
      rect { animation: grow 1s infinite alternate }
      @keyframes grow { to { fill: #00f } }
      @media (prefers-color-scheme: dark) { @keyframes grow { to { fill: #0f0 } } }
    </style><rect width="30" height="10"/>`);
  const view = (scheme: "dark" | "light", width: number) => (
    <ColorSchemeContext value={scheme}>
      <div style={{ width, height: 300 }}>
        <SvgView text={text} name="logo.svg" />
      </div>
    </ColorSchemeContext>
  );
  const { rerender } = render(view("light", 300));
  const seen = new Set<number>();
  await expect.poll(() => seen.add(colour()[2]!).size).toBeGreaterThan(3);
  rerender(view("dark", 600));
  await expect.poll(() => colour()[1]).toBeGreaterThan(0);
  expect((await createImageBitmap(picture())).width).toBe(600 * devicePixelRatio);
});

function picture(): HTMLCanvasElement {
  return screen.getByRole("img", { name: "logo.svg" });
}

function colour(): Uint8ClampedArray {
  const context = new OffscreenCanvas(1, 1).getContext("2d")!;
  context.drawImage(picture(), 0, 0, 1, 1);
  return context.getImageData(0, 0, 1, 1).data;
}
