import type { PDFDocumentProxy, RenderTask } from "pdfjs-dist";
import { drawPage, longestWaitMs } from "./pdf-library.ts";
import { devicePixelCap } from "./use-pdf.ts";

/** How far from the view pages are made ready. */
export const nearMargin = "800px";

const pixelBudget = 2 ** 24;

interface Drawing {
  /** The width in pixels of the newest picture, drawn or on its way. */
  width: number;
  task?: RenderTask;
  /** Runs while there is no picture at all. */
  readonly waiting: ReturnType<typeof setTimeout>;
}

/** Draws the pages of a document near the view into their canvases, and empties those that have left it. */
export class PagePictures {
  readonly #document: PDFDocumentProxy;
  readonly #near = new Map<HTMLCanvasElement, Drawing>();
  readonly #late = new Set<number>();
  readonly #onLate: (pages: ReadonlySet<number>) => void;
  readonly #watch: IntersectionObserver;

  /** Each canvas names its page in `data-page`. `onLate` hears for which pages people have waited too long. */
  constructor(
    document: PDFDocumentProxy,
    scroller: HTMLElement,
    onLate: (pages: ReadonlySet<number>) => void,
  ) {
    this.#document = document;
    this.#onLate = onLate;
    this.#watch = new IntersectionObserver((entries) => this.#onMove(entries), {
      root: scroller,
      rootMargin: nearMargin,
    });
    for (const canvas of scroller.querySelectorAll<HTMLCanvasElement>("canvas[data-page]"))
      this.#watch.observe(canvas);
  }

  /** Draws again what is shown at another size than before. */
  redraw(): void {
    for (const canvas of this.#near.keys()) void this.#draw(canvas);
  }

  close(): void {
    this.#watch.disconnect();
    for (const canvas of this.#near.keys()) this.#leave(canvas);
  }

  #onMove(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const canvas = target as HTMLCanvasElement;
      if (isIntersecting === this.#near.has(canvas)) continue;
      if (isIntersecting) {
        const waiting = setTimeout(
          () => this.#onLate(new Set(this.#late.add(pageOf(canvas)))),
          longestWaitMs,
        );
        this.#near.set(canvas, { width: 0, waiting });
        void this.#draw(canvas);
      } else {
        this.#leave(canvas);
        canvas.width = 0;
        canvas.height = 0;
        void this.#free(canvas);
      }
    }
  }

  #leave(canvas: HTMLCanvasElement): void {
    const drawing = this.#near.get(canvas);
    if (!drawing) return;
    drawing.task?.cancel();
    this.#near.delete(canvas);
    this.#endWait(canvas, drawing);
  }

  #endWait(canvas: HTMLCanvasElement, { waiting }: Drawing): void {
    clearTimeout(waiting);
    if (this.#late.delete(pageOf(canvas))) this.#onLate(new Set(this.#late));
  }

  /** Lets go of the pictures that the page itself holds. */
  async #free(canvas: HTMLCanvasElement): Promise<void> {
    const page = await this.#document.getPage(pageOf(canvas)).catch(() => undefined);
    if (!this.#near.has(canvas)) page?.cleanup();
  }

  async #draw(canvas: HTMLCanvasElement): Promise<void> {
    const drawing = this.#near.get(canvas);
    const page = await this.#document.getPage(pageOf(canvas)).catch(() => undefined);
    if (!page || !drawing || this.#near.get(canvas) !== drawing) return;
    const plain = page.getViewport({ scale: 1 });
    const viewport = page.getViewport({ scale: pictureScale(plain, canvas.clientWidth, devicePixelRatio) });
    const width = Math.floor(viewport.width);
    if (width === drawing.width) return;
    drawing.width = width;
    drawing.task?.cancel();
    // The old picture stays until the new one is whole.
    const next = document.createElement("canvas");
    next.width = width;
    next.height = Math.floor(viewport.height);
    const task = drawPage(page, { canvas: next, viewport });
    drawing.task = task;
    try {
      await task.promise;
    } catch (error) {
      // Of a page that is too intricate, what has been drawn is shown.
      if (!(error instanceof RangeError)) return;
    }
    if (drawing.task !== task || this.#near.get(canvas) !== drawing) return;
    canvas.width = next.width;
    canvas.height = next.height;
    canvas.getContext("2d")?.drawImage(next, 0, 0);
    this.#endWait(canvas, drawing);
  }
}

/** As sharp as the screen shows it, within what one picture may hold. */
export function pictureScale(
  page: { readonly width: number; readonly height: number },
  shownWidth: number,
  pixelRatio: number,
): number {
  return Math.min(
    (shownWidth * Math.min(pixelRatio, devicePixelCap)) / page.width,
    Math.sqrt(pixelBudget / (page.width * page.height)),
  );
}

function pageOf(canvas: HTMLCanvasElement): number {
  return Number(canvas.dataset["page"]);
}
