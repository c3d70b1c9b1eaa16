import { expect } from "vitest";
import { cdp } from "vitest/browser";

type Point = readonly [x: number, y: number];

/** A press that the browser takes for the person's, in this document's own pixels. */
export async function pressAt([x, y]: Point, { modifiers = 0, holdMs = 0 } = {}): Promise<void> {
  // The browser looks under a press in what it has drawn: one on a frame that has just gone would never end.
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
  const press = { button: "left", clickCount: 1, modifiers };
  await sendMouse("mousePressed", [x, y], press);
  await new Promise((resolve) => setTimeout(resolve, holdMs));
  await sendMouse("mouseReleased", [x, y], press);
}

async function sendMouse(
  type: "mousePressed" | "mouseMoved" | "mouseReleased",
  [x, y]: Point,
  how: object,
): Promise<void> {
  // The test itself runs in a frame.
  const around = window.frameElement?.getBoundingClientRect();
  const scale = around ? around.width / innerWidth : 1;
  const place = { x: (around?.left ?? 0) + x * scale, y: (around?.top ?? 0) + y * scale };
  await cdp().send("Input.dispatchMouseEvent", { type, ...place, ...how });
}

export function pressOn(element: Element, how: Parameters<typeof pressAt>[1] = {}): Promise<void> {
  const { left, top, width, height } = element.getBoundingClientRect();
  return pressAt([left + width / 2, top + height / 2], how);
}

/** Drags whatever is at the element's top down to its end. */
export async function dragDown(element: Element): Promise<void> {
  const { left, top, height } = element.getBoundingClientRect();
  const way = [
    ["mousePressed", 0.1],
    ["mouseMoved", 0.2],
    ["mouseMoved", 0.6],
    ["mouseMoved", 0.8],
    ["mouseMoved", 0.9],
    ["mouseReleased", 0.9],
  ] as const;
  for (const [type, share] of way)
    await sendMouse(type, [left + 10, top + height * share], { button: "left", buttons: 1, clickCount: 1 });
}

/** Presses until the focus is there: a frame that went with it may take it along only now. */
export async function goTo(element: HTMLElement): Promise<void> {
  await expect
    .poll(async () => {
      await pressOn(element);
      return document.activeElement;
    })
    .toBe(element);
}

export async function typeText(text: string): Promise<void> {
  for (const key of text) await pressKey(key, key);
}

export async function pressKey(key: string, text = ""): Promise<void> {
  await cdp().send("Input.dispatchKeyEvent", { type: "keyDown", key, text });
  await cdp().send("Input.dispatchKeyEvent", { type: "keyUp", key });
}

/** Has the browser do what a shortcut for editing does. */
export async function edit(command: "selectAll" | "copy" | "paste" | "undo" | "redo"): Promise<void> {
  const key = { selectAll: "a", copy: "c", paste: "v", undo: "z", redo: "y" }[command];
  const event = { key, windowsVirtualKeyCode: key.toUpperCase().charCodeAt(0), modifiers: 2 };
  await cdp().send("Input.dispatchKeyEvent", { type: "rawKeyDown", ...event, commands: [command] });
  await cdp().send("Input.dispatchKeyEvent", { type: "keyUp", ...event });
}
