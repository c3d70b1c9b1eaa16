import type { PDFDocumentProxy } from "pdfjs-dist";
import { afterEach, expect, test, vi } from "vitest";
import { nextShownSlide, slideLabel, slideTitles } from "./slide-deck.ts";
import { SlideRenderQueue } from "./slide-render-queue.ts";

test.each([
  [4, 1, 6],
  [5, -1, 3],
  [7, 1, undefined],
  [1, 1, 1],
] as const)("presenting from %i on in steps of %i shows slide %s", (from, step, expected) => {
  const hidden = [4, 5, 7, 8];
  expect(nextShownSlide(from, step, 8, (slide) => hidden.includes(slide))).toBe(expected);
});

test.each([
  [
    [" Results ", "Slide 2"],
    ["Results", ""],
  ],
  [["Results"], []],
])("an outline of %j gives the titles %j", (outline, titles) => {
  expect(slideTitles(outline, 2)).toEqual(titles);
});

test("a label says where one is", () => {
  expect(slideLabel(3, { title: "Results", hidden: true, of: 12 })).toBe("Slide 3 of 12, hidden: Results");
  expect(slideLabel(3, {})).toBe("Slide 3");
});

test("the slide that is looked at is drawn next, and what was dropped isn't drawn", async () => {
  const drawn: number[] = [];
  const queue = new SlideRenderQueue(fakeDocument(drawn));
  const [first, second, third] = [canvas(), canvas(), canvas()];
  const results = [
    queue.draw(1, first, 100),
    queue.draw(2, second, 100),
    queue.draw(3, third, 100),
    queue.draw(4, canvas(), 100, true),
  ];
  queue.drop(first);
  queue.drop(second);
  expect(await Promise.all(results)).toEqual([false, false, true, true]);
  expect(drawn).toEqual([4, 3]);
  queue.stop();
  expect(await queue.draw(5, canvas(), 100)).toBe(false);
});

afterEach(() => void vi.useRealTimers());

test("a slide that is never drawn holds up the next only for a while, and can still be dropped", async () => {
  vi.useFakeTimers();
  const queue = new SlideRenderQueue(fakeDocument([]));
  const endless = canvas();
  const results = [queue.draw(endlessSlide, endless, 100), queue.draw(1, canvas(), 100)];
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await results[1]).toBe(true);
  queue.drop(endless);
  expect(await results[0]).toBe(false);
});

const endlessSlide = 13;

function canvas(): HTMLCanvasElement {
  return { width: 0, height: 0 } as HTMLCanvasElement;
}

function fakeDocument(drawn: number[]): PDFDocumentProxy {
  const getPage = async (number: number) => ({
    getViewport: ({ scale }: { readonly scale: number }) => ({ width: 200 * scale, height: 100 * scale }),
    cleanup: () => true,
    render: () => {
      drawn.push(number);
      let cancel = (): void => undefined;
      const promise = new Promise<void>((resolve, reject) => {
        cancel = () => reject(new Error("It was cancelled."));
        if (number !== endlessSlide) resolve();
      });
      return { promise, cancel };
    },
  });
  return { getPage } as unknown as PDFDocumentProxy;
}
