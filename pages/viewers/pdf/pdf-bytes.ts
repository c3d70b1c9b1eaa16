import type { DocumentInitParameters } from "pdfjs-dist/types/src/display/api";
import { RefusedBytes } from "~/pages/repositories/open-read.ts";
import type { PdfLibrary } from "./pdf-library.ts";

interface BytesPlace {
  readonly url: string;
  readonly signal: AbortSignal;
  /** Some of the bytes that the library waits for won't come. */
  readonly onLost: () => void;
}

/** A document up to this size comes in one piece. */
const onePieceBytes = 2 ** 17;

/**
 * Gives the library what lies at an address: from its beginning to its end, and in between whatever it needs first. Left
 * to itself, the library would wait forever for what got lost, and leave its pages blank.
 */
export async function pdfBytes(
  { PDFDataRangeTransport }: PdfLibrary,
  { url, signal, onLost }: BytesPlace,
): Promise<Pick<DocumentInitParameters, "range" | "disableRange">> {
  const read = async (headers?: Readonly<Record<string, string>>): Promise<Response> => {
    const answer = await fetch(url, { credentials: "omit", signal, ...(headers && { headers }) });
    if (answer.status !== (headers ? 206 : 200)) throw new RefusedBytes("The document couldn't be read.");
    return answer;
  };
  const lose = (): void => {
    if (!signal.aborted) onLost();
  };
  const whole = await read();
  const length = Number(whole.headers.get("content-length"));
  const disableRange = length <= onePieceBytes || whole.headers.get("accept-ranges") !== "bytes";
  const range = new PDFDataRangeTransport(length, null);
  range.requestDataRange = (begin, end) => {
    read({ range: `bytes=${begin}-${end - 1}` })
      .then(async (piece) => range.onDataRange(begin, await piece.bytes()))
      .catch(lose);
  };
  const passOn = async (): Promise<void> => {
    for await (const chunk of whole.body!) range.onDataProgressiveRead(chunk);
    range.onDataProgressiveDone();
  };
  // When it breaks off, the library asks for the rest in pieces, where it can.
  passOn().catch(() => disableRange && lose());
  return { range, disableRange };
}
