import { expect, test, vi } from "vitest";
import { startMarquee } from "./marquee.ts";

test("a band takes what it covers: nothing where it covers nothing", () => {
  document.body.innerHTML = `
    <div style="position: relative; width: 400px; height: 300px">
      <div data-file-id="/a" style="width: 400px; height: 100px"></div>
      <div></div>
    </div>`;
  const scroller = document.body.querySelector("div")!;
  const band = scroller.querySelector<HTMLElement>("div:last-child")!;
  // Pointers made by a test can't be captured.
  scroller.setPointerCapture = () => undefined;
  const apply = vi.fn();
  const { left, top } = scroller.getBoundingClientRect();
  const point = (type: string, x: number, y: number) => {
    const place = {
      clientX: left + x,
      clientY: top + y,
      pointerType: "mouse",
      bubbles: true,
      cancelable: true,
    };
    scroller.dispatchEvent(new PointerEvent(type, place));
  };
  scroller.addEventListener("pointerdown", (event) => startMarquee(event, scroller, band, () => apply));
  point("pointerdown", 20, 280);
  point("pointerup", 200, 200);
  expect(apply.mock.calls).toEqual([[[]]]);
  point("pointerdown", 20, 280);
  point("pointerup", 200, 50);
  expect(apply.mock.lastCall).toEqual([["/a"]]);
});
