import type { Page } from "@playwright/test";

declare global {
  interface Window {
    rowMoves?: { readonly stop: () => number };
  }
}

/** Waits until what the person said has stood still in a chat for many frames in a row. */
export function comeToRest(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const places = () =>
      [...document.querySelectorAll('[role="log"] [data-request]')]
        .map((row) => row.getBoundingClientRect().top)
        .join();
    let last = places();
    for (let frames = 0; frames < 30; frames += 1) {
      // oxlint-disable-next-line no-await-in-loop -- one frame after another
      await new Promise(requestAnimationFrame);
      const now = places();
      if (now !== last) frames = 0;
      last = now;
    }
  });
}

/**
 * Watches a chat frame by frame. The result is the farthest, in pixels, that the first row in view moved between two
 * frames since then; rows that come in place of others are told apart by what they say.
 */
export async function watchFirstRow(page: Page): Promise<() => Promise<number>> {
  await page.evaluate(() => {
    const list = document.querySelector('[role="log"]')!;
    const view = list.getBoundingClientRect();
    const nameOf = (row: Element) =>
      row.getAttribute("data-row") ?? row.getAttribute("data-request") ?? row.textContent;
    const rowsInView = () =>
      [...list.children]
        .flatMap((section) => [...section.children])
        .filter((row) => {
          const { top, bottom, height } = row.getBoundingClientRect();
          return height > 0 && bottom > view.top && top < view.bottom;
        });
    const first = nameOf(rowsInView()[0]!);
    let last: number | undefined;
    let farthest = 0;
    let isOver = false;
    const look = () => {
      const top = rowsInView()
        .find((one) => nameOf(one) === first)
        ?.getBoundingClientRect().top;
      // A row that isn't there for a frame has moved out of sight.
      farthest = Math.max(farthest, top === undefined ? Infinity : Math.abs(top - (last ?? top)));
      last = top;
    };
    // Sizes are reported right before a frame is drawn, after the app has seen to its own.
    const ticker = document.body.appendChild(document.createElement("div"));
    ticker.style.cssText = "position: fixed; left: -9px; height: 1px";
    new ResizeObserver(look).observe(ticker);
    let frames = 0;
    const tick = () => {
      frames += 1;
      ticker.style.width = `${1 + (frames % 2)}px`;
      if (isOver) ticker.remove();
      else requestAnimationFrame(tick);
    };
    tick();
    window.rowMoves = {
      stop: () => {
        isOver = true;
        return farthest;
      },
    };
  });
  return () => page.evaluate(() => window.rowMoves!.stop());
}
