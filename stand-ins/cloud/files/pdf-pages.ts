import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { type Canvas, createCanvas } from "@napi-rs/canvas";

interface FirstPage {
  readonly canvas?: Canvas;
  readonly pages: number;
  readonly isLocked: boolean;
}

/** A few lines of a file can stand for billions. Drawing them, the service would answer nobody. */
const mostSteps = 300_000;

/** Draws a PDF's first page, its longer side `size` pixels long. */
export async function openPdf(bytes: Uint8Array, size: number): Promise<FirstPage> {
  provideNewerFeatures();
  const { getDocument } = await import("pdfjs-dist/legacy/build/pdf.mjs");
  const fonts = join(import.meta.dirname, "../../../node_modules/pdfjs-dist/standard_fonts/");
  const loading = getDocument({
    data: new Uint8Array(bytes),
    standardFontDataUrl: pathToFileURL(fonts).href,
    verbosity: 0,
  });
  try {
    const document = await loading.promise;
    const page = await document.getPage(1);
    const plain = page.getViewport({ scale: 1 });
    const viewport = page.getViewport({ scale: size / Math.max(plain.width, plain.height) });
    const canvas = createCanvas(Math.round(viewport.width), Math.round(viewport.height));
    await page.render({
      canvas: canvas as never,
      viewport,
      operationsFilter(_, { argsArray }) {
        if (argsArray.length > mostSteps) throw new RangeError("The page is too intricate.");
        return true;
      },
    }).promise;
    return { canvas, pages: document.numPages, isLocked: false };
  } catch (error) {
    if (error instanceof Error && error.name === "PasswordException") return { pages: 0, isLocked: true };
    throw error;
  } finally {
    await loading.destroy();
  }
}

/** The PDF library expects a newer Node than the oldest one that this repository runs on. */
function provideNewerFeatures(): void {
  if (!("withResolvers" in Promise)) Object.assign(Promise, { withResolvers });
  if (!("transferToFixedLength" in ArrayBuffer.prototype))
    Object.assign(ArrayBuffer.prototype, {
      transferToFixedLength(this: ArrayBuffer) {
        return this.slice(0);
      },
    });
}

function withResolvers() {
  let resolve: unknown;
  let reject: unknown;
  const promise = new Promise((onResolve, onReject) => {
    resolve = onResolve;
    reject = onReject;
  });
  return { promise, resolve, reject };
}
