import type { ReactNode } from "react";
import { hiddenSigns, hiddenSignsInCode } from "~/packages/agreed/hidden-signs.ts";
import { drawnText } from "./drawn-text.ts";

interface ExactTextProps {
  /** A computer obeys it to the letter. */
  readonly code?: boolean;
  readonly children: string;
}

/** Thousands would take long to draw. Those beyond are as plain as any other sign without a shape. */
const mostMarks = 300;

/** Words that are written from right to left. */
const leftwards = /([\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]+)/u;

/** A text that people decide on: whatever nobody would see in it has a mark, which no letters can imitate. */
export function ExactText({ code = false, children: text }: ExactTextProps) {
  const hidden = code ? hiddenSignsInCode : hiddenSigns;
  // What is seen and what isn't, by turns.
  const pieces = text.split(hidden, 2 * mostMarks);
  const rest = text.slice(pieces.join("").length);
  const isCrowded = code && text.split(leftwards).length > 2 * mostMarks;
  const drawn = code && !isCrowded ? inWrittenOrder : drawnText;
  const all = (
    <>
      {pieces.map((piece, index) =>
        index % 2 === 0 ? (
          drawn(piece)
        ) : (
          // The pieces of a text never change their order.
          // oxlint-disable-next-line react/no-array-index-key
          <HiddenSign key={index} sign={piece} />
        ),
      )}
      {drawn(rest.replace(hidden, "\uFFFD"))}
    </>
  );
  return isCrowded ? <bdo dir="ltr">{all}</bdo> : all;
}

/** The signs between two words that are written to the left would change places, and with them what a command does. */
function inWrittenOrder(text: string): ReactNode {
  return text.split(leftwards).map((piece, index) =>
    index % 2 === 0 ? (
      drawnText(piece)
    ) : (
      // oxlint-disable-next-line react/no-array-index-key -- as above
      <bdi key={index}>{drawnText(piece)}</bdi>
    ),
  );
}

function HiddenSign({ sign }: { readonly sign: string }) {
  const name = `U+${sign.codePointAt(0)!.toString(16).toUpperCase().padStart(4, "0")}`;
  return (
    <span
      role="img"
      title={`Hidden sign ${name}`}
      className="mx-0.5 rounded-sm bg-warning-tint px-1 whitespace-nowrap text-warning-fg [unicode-bidi:isolate]"
    >
      {name}
    </span>
  );
}
