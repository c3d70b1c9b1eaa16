import type { PDFDocumentProxy } from "pdfjs-dist";
import { drawPage, inTime } from "../pdf/pdf-library.ts";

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
  readonly #drawing = new Set<Job>();
  #isWorking = false;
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
    for (const job of this.#drawing) if (isMeant(job)) job.dropped.abort();
  }

  async #work(): Promise<void> {
    if (this.#isWorking) return;
    this.#isWorking = true;
    for (;;) {
      const [job, ...others] = this.#waiting;
      if (!job) break;
      this.#waiting = others;
      // One that takes long goes on beside the next.
      await inTime(this.#finish(job));
    }
    this.#isWorking = false;
  }

  async #finish(job: Job): Promise<void> {
    this.#drawing.add(job);
    const isDrawn = await this.#render(job).catch(() => false);
    this.#drawing.delete(job);
    job.done(isDrawn);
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
