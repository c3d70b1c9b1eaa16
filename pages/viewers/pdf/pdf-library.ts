import type { PDFPageProxy, PDFWorker, RenderTask } from "pdfjs-dist";
import type {
  DocumentInitParameters,
  PDFDocumentLoadingTask,
  RenderParameters,
} from "pdfjs-dist/types/src/display/api";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import { loadOnce } from "~/pages/base/load-once.ts";

export type PdfLibrary = typeof import("pdfjs-dist");

/** Takes a moment to start, so all documents are read by the same. */
let worker: PDFWorker | undefined;

/** Fetched by whoever shows the first document; the whole app shares it and its worker. */
export const loadPdfLibrary = loadOnce(async (): Promise<PdfLibrary> => {
  const [loaded, program] = await Promise.all([
    import("pdfjs-dist"),
    import("pdfjs-dist/build/pdf.worker.min.mjs?url"),
  ]);
  loaded.GlobalWorkerOptions.workerSrc = program.default;
  return loaded;
});

/** Starts to open a document. Whoever does it destroys the task in the end, and with it the document. */
export function openPdf(
  { getDocument, PDFWorker }: PdfLibrary,
  source: Pick<DocumentInitParameters, "data" | "range" | "disableRange">,
): PDFDocumentLoadingTask {
  worker ??= new PDFWorker();
  return getDocument({
    ...source,
    worker,
    BinaryDataFactory: LibraryData,
    useWorkerFetch: false,
    verbosity: 0,
  });
}

/** Draws a page. A few lines of a file can stand for billions, all of which would be kept: then it ends in a `RangeError`. */
export function drawPage(
  page: PDFPageProxy,
  place: Pick<RenderParameters, "canvas" | "viewport">,
): RenderTask {
  return page.render({
    ...place,
    operationsFilter(_, { argsArray }) {
      if (argsArray.length > drawingLimits.pdf.steps) throw new RangeError("The page is too intricate.");
      return true;
    },
  });
}

/** Gives the library its tables of characters, spare fonts and decoders when a document needs one. */
class LibraryData {
  async fetch({ filename }: { readonly filename: string }): Promise<Uint8Array> {
    const { libraryDataAddresses } = await import("./library-data.ts");
    const address = libraryDataAddresses.get(filename);
    const answer = address && (await fetch(address));
    if (!answer || !answer.ok) throw new Error(`${filename} is missing from the app.`);
    return answer.bytes();
  }
}
