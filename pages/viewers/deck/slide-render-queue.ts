import type { PDFDocumentProxy } from "pdfjs-dist";
import { drawPage } from "../pdf/pdf-library.ts";

interface Job {
  readonly slide: number;
  readonly canvas: HTMLCanvasElement;
  /** In pixels. */
  readonly width: number;
  readonly dropped: AbortController;
  readonly done: (isDrawn: boolean) => void;
}

/** Draws the slides of a deck one after another, whoever asks, so that the one that is looked at never waits long. */
export class SlideRenderQueue {
  readonly #document: PDFDocumentProxy;
  #waiting: readonly Job[] = [];
  #current: Job | undefined;
  #isStopped = false;

  constructor(document: PDFDocumentProxy) {
    this.#document = document;
  }

  /** Tells whether the slide was drawn. One with priority goes before all that wait. */
  draw(slide: number, canvas: HTMLCanvasElement, width: number, hasPriority = false): Promise<boolean> {
    return new Promise((done) => {
      if (this.#isStopped) {
        done(false);
        return;
      }
      const job = { slide, canvas, width, done, dropped: new AbortController() };
      this.#waiting = hasPriority ? [job, ...this.#waiting] : [...this.#waiting, job];
      void this.#work();
    });
  }

  /** Withdraws what was asked for a canvas. */
  drop(canvas: HTMLCanvasElement): void {
    this.#dropAll((job) => job.canvas === canvas);
  }

  stop(): void {
    this.#isStopped = true;
    this.#dropAll(() => true);
  }

  #dropAll(isMeant: (job: Job) => boolean): void {
    const dropped = this.#waiting.filter(isMeant);
    this.#waiting = this.#waiting.filter((job) => !dropped.includes(job));
    for (const { done } of dropped) done(false);
    if (this.#current && isMeant(this.#current)) this.#current.dropped.abort();
  }

  async #work(): Promise<void> {
    if (this.#current) return;
    for (;;) {
      const [job, ...others] = this.#waiting;
      this.#current = job;
      this.#waiting = others;
      if (!job) return;
      job.done(await this.#render(job).catch(() => false));
    }
  }

  async #render({ slide, canvas, width, dropped: { signal } }: Job): Promise<boolean> {
    const page = await this.#document.getPage(slide);
    if (signal.aborted) return false;
    const viewport = page.getViewport({ scale: width / page.getViewport({ scale: 1 }).width });
    canvas.width = Math.floor(viewport.width);
    canvas.height = Math.floor(viewport.height);
    const task = drawPage(page, { canvas, viewport });
    signal.addEventListener("abort", () => task.cancel());
    await task.promise;
    // A long deck would keep the pictures of all its slides.
    page.cleanup();
    return !signal.aborted;
  }
}
