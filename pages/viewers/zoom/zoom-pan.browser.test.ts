import { afterEach, beforeEach, expect, test } from "vitest";
import { createZoomPan, type ZoomPan } from "./zoom-pan.ts";

let stage: HTMLElement;
let pan: HTMLElement;
let zoom: ZoomPan;

beforeEach(() => {
  document.body.innerHTML = `
    <div id="stage" style="width: 800px; height: 600px">
      <div id="pan" style="width: 800px; height: 600px; overflow: auto; scrollbar-width: none; display: grid">
        <div style="width: var(--frame-width); height: var(--frame-height); margin: auto"></div>
      </div>
      <button></button>
    </div>`;
  stage = document.getElementById("stage")!;
  pan = document.getElementById("pan")!;
  // Pointers made by a test can't be captured.
  stage.setPointerCapture = () => undefined;
  zoom = createZoomPan(stage, pan, () => undefined);
  zoom.setImage(4000, 3000);
});

afterEach(() => zoom.destroy());

const at = (x: number, y: number) => {
  const { left, top } = pan.getBoundingClientRect();
  return { clientX: left + x, clientY: top + y, bubbles: true, cancelable: true };
};
const wheel = (deltaY: number, ctrlKey = true) =>
  pan.dispatchEvent(new WheelEvent("wheel", { ...at(600, 450), deltaY, ctrlKey }));
const point = (type: string, pointerId: number, x: number, y: number, target: Element = pan) =>
  target.dispatchEvent(new PointerEvent(`pointer${type}`, { ...at(x, y), pointerId, pointerType: "touch" }));

/** The picture's point under a position. */
function under(x: number, y: number): readonly [number, number] {
  const scale = Number(stage.style.getPropertyValue("--zoom"));
  return [(pan.scrollLeft + x) / scale, (pan.scrollTop + y) / scale];
}

test("the wheel zooms about the pointer, and only with its key", () => {
  wheel(-20, false);
  expect(zoom.view()).toMatchObject({ percent: 20, pannable: false });
  const [x] = under(600, 450);
  for (let turn = 0; turn < 8; turn += 1) wheel(-500);
  expect(zoom.view()).toMatchObject({ percent: 99, pannable: true });
  expect(under(600, 450)[0]).toBeCloseTo(x, -1);
});

test("a drag moves the picture after a threshold, but not from a control", () => {
  for (let turn = 0; turn < 8; turn += 1) wheel(-20);
  const before = pan.scrollLeft;
  point("down", 1, 400, 300, stage.querySelector("button")!);
  point("move", 1, 300, 300);
  point("up", 1, 300, 300);
  point("down", 1, 400, 300);
  point("move", 1, 395, 300);
  expect(pan.scrollLeft).toBe(before);
  point("move", 1, 390, 300);
  point("move", 1, 340, 300);
  expect(pan.scrollLeft).toBe(before + 50);
  point("up", 1, 340, 300);
  expect(stage.hasAttribute("data-dragging")).toBe(false);
});

test("two fingers zoom, and the one that stays goes on moving the picture", () => {
  point("down", 1, 350, 300);
  point("down", 2, 450, 300);
  point("move", 2, 850, 300);
  expect(zoom.view().percent).toBe(100);
  point("up", 1, 350, 300);
  const before = pan.scrollLeft;
  point("move", 2, 848, 300);
  expect(pan.scrollLeft).toBe(before + 2);
});

test("another resolution of the same picture keeps its size on the screen; another picture is fitted", async () => {
  zoom.actual();
  await expect.poll(() => pan.scrollWidth).toBe(4000);
  zoom.setImage(2000, 1500);
  expect(zoom.view().percent).toBe(200);
  expect(pan.scrollWidth).toBe(4000);
  zoom.setImage(1000, 3000);
  expect(zoom.view()).toMatchObject({ percent: 20, pannable: false });
});

test("steps go on from where a running animation leads, and end", async () => {
  expect(zoom.step(-1)).toBe(true);
  expect(zoom.view().percent).toBe(10);
  expect(zoom.step(-1)).toBe(true);
  expect(zoom.view()).toMatchObject({ percent: 5, min: true });
  expect(zoom.step(-1)).toBe(false);
  await expect.poll(() => stage.style.getPropertyValue("--zoom")).toBe("0.05");
});
