import { expect, test, vi } from "vitest";
import { keepOneBeat } from "./one-beat.ts";

test("what moves without end does so together, whenever it began", async () => {
  keepOneBeat();
  const style = document.createElement("style");
  style.textContent = `
    @keyframes turn { to { rotate: 1turn } }
    .endless, .endless::before { animation: turn 1s infinite; content: "" }
    .once { animation: turn 100s }
  `;
  document.head.append(style);
  const show = (className: string): Animation[] => {
    const element = document.createElement("div");
    element.className = className;
    document.body.append(element);
    return element.getAnimations({ subtree: true });
  };
  // Thousands that begin with them hold nothing up.
  const many = document.createElement("div");
  many.innerHTML = `<i class="once"></i>`.repeat(3000);
  document.body.append(many);
  const early = show("endless");
  await Promise.all(early.map(({ ready }) => ready));
  const late = show("endless");
  const [once] = show("once");
  await once?.ready;
  await vi.waitFor(() => expect([...early, ...late].map(({ startTime }) => startTime)).toEqual([0, 0, 0, 0]));
  expect(once?.startTime).toBeGreaterThan(0);
});
