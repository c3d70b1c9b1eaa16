import { frameRights } from "~/packages/agreed/frame-policy.ts";
import { framePageUrl } from "~/pages/platform/media.ts";
import type { ColorScheme } from "../theme.ts";

export interface DrawingOrder {
  /** Of the SVG. */
  readonly text: string;
  /** In pixels, what the drawing is to fill in its own shape. Left out, it has its own size. */
  readonly space?: { readonly width: number; readonly height: number };
  /** For drawings that have colours for each. */
  readonly scheme: ColorScheme;
}

export interface DrawnPicture {
  readonly bitmap: ImageBitmap;
  /** Asked for again after so long, it may look different. Left out, it never does. */
  readonly changesInMs?: number;
}

/** Draws one thing after another. What moves goes on where it was. */
export interface Drawer {
  /** Gives nothing when it can't be drawn, or isn't wanted any more. */
  readonly draw: (order: DrawingOrder, signal?: AbortSignal) => Promise<DrawnPicture | undefined>;
  readonly close: () => void;
}

/** A drawing that isn't there by then never will be. */
const limitMs = 5000;
/** A process takes longer to start than most drawings to be drawn, so one waits a while for the next. */
const spareMs = 60_000;

/**
 * Draws SVG files apart from the app, which takes nothing of them but pixels: one that is too heavy, or never ends, holds
 * up a process of its own, and that is ended.
 */
export function openDrawer(): Drawer {
  let frame: DrawingFrame | undefined;
  let last: Promise<unknown> = Promise.resolve();
  const rest = (): void => {
    if (frame) keepFrame(frame);
    frame = undefined;
  };
  const drawNext = async (order: DrawingOrder): Promise<DrawnPicture | undefined> => {
    if (!frame?.isOpen) frame = takeFrame();
    const picture = await frame.draw(order);
    if (picture?.changesInMs === undefined) rest();
    return picture;
  };
  return {
    draw(order, signal) {
      const drawing = last.then(() => (signal?.aborted ? undefined : drawNext(order)));
      last = drawing;
      return drawing;
    },
    close: () => void last.then(rest),
  };
}

/** Draws an SVG once. */
export async function drawSvg(order: DrawingOrder): Promise<ImageBitmap | undefined> {
  const drawer = openDrawer();
  const picture = await drawer.draw(order);
  drawer.close();
  return picture?.bitmap;
}

let spare: DrawingFrame | undefined;
let sparing: ReturnType<typeof setTimeout> | undefined;

function takeFrame(): DrawingFrame {
  const frame = spare?.isOpen ? spare : new DrawingFrame();
  spare = undefined;
  clearTimeout(sparing);
  return frame;
}

function keepFrame(frame: DrawingFrame): void {
  if (!frame.isOpen) return;
  spare?.remove();
  spare = frame;
  clearTimeout(sparing);
  sparing = setTimeout(() => frame.remove(), spareMs);
}

class DrawingFrame {
  readonly #element = document.createElement("iframe");
  readonly #port: MessagePort;
  readonly #loaded: Promise<void>;
  #settle: (picture?: DrawnPicture) => void = () => {};

  constructor() {
    const { port1, port2 } = new MessageChannel();
    this.#port = port1;
    port1.addEventListener("message", ({ data }: MessageEvent<DrawnPicture | undefined>) =>
      this.#settle(data),
    );
    // Its process has ended.
    port1.addEventListener("close", () => this.remove());
    port1.start();
    const element = this.#element;
    this.#loaded = new Promise((resolve) => {
      element.addEventListener("load", () => {
        element.contentWindow?.postMessage("", "*", [port2]);
        resolve();
      });
    });
    for (const [name, value] of Object.entries(frameRights)) element.setAttribute(name, value);
    // Its page is see-through. Hidden or out of view, nothing would move in it.
    element.className = "pointer-events-none fixed top-0 left-0 size-8 scheme-light";
    element.tabIndex = -1;
    element.ariaHidden = "true";
    element.src = framePageUrl("drawing/page");
    document.body.append(element);
  }

  get isOpen(): boolean {
    return this.#element.isConnected;
  }

  async draw(order: DrawingOrder): Promise<DrawnPicture | undefined> {
    await this.#loaded;
    return new Promise((resolve) => {
      const timer = setTimeout(() => this.remove(), limitMs);
      this.#settle = (picture) => {
        clearTimeout(timer);
        resolve(picture);
      };
      this.#port.postMessage(order);
    });
  }

  remove(): void {
    this.#element.remove();
    this.#port.close();
    this.#settle();
  }
}
