import type { ReactNode } from "react";
import { hiddenSigns, hiddenSignsInCode } from "~/packages/agreed/hidden-signs.ts";
import { misleadingSigns } from "~/packages/agreed/misleading-signs.ts";
import { drawnText } from "./drawn-text.ts";

interface ExactTextProps {
  /** A computer takes names and values to the letter. What it runs is read by its quotes and remarks, too. */
  readonly of?: "words" | "values" | "code";
  readonly children: string;
}

const marked = { words: hiddenSigns, values: hiddenSignsInCode, code: misleadingSigns };

/** Thousands would take long to draw. Those beyond are as plain as any other sign without a shape. */
const mostMarks = 300;

/** Words that are written from right to left. */
const leftwards = /([\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]+)/u;

/** A text that people decide on: whatever isn't what it seems there has a mark, which no letters can imitate. */
export function ExactText({ of: kind = "words", children: text }: ExactTextProps) {
  const signs = marked[kind];
  // What is as it seems and what isn't, by turns.
  const pieces = text.split(signs, 2 * mostMarks);
  const rest = text.slice(pieces.join("").length);
  const isCrowded = kind !== "words" && text.split(leftwards).length > 2 * mostMarks;
  const drawn = kind !== "words" && !isCrowded ? inWrittenOrder : drawnText;
  const all = (
    <>
      {pieces.map((piece, index) =>
        index % 2 === 0 ? (
          drawn(piece)
        ) : (
          // The pieces of a text never change their order.
          // oxlint-disable-next-line react/no-array-index-key
          <MarkedSign key={index} sign={piece} />
        ),
      )}
      {drawn(rest.replace(signs, "\uFFFD"))}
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

function MarkedSign({ sign }: { readonly sign: string }) {
  const name = `U+${sign.codePointAt(0)!.toString(16).toUpperCase().padStart(4, "0")}`;
  const isHidden = sign.search(hiddenSignsInCode) >= 0;
  return (
    <span
      role="img"
      title={isHidden ? `Hidden sign ${name}` : `Only looks like another sign: ${name}`}
      className="mx-0.5 rounded-sm bg-warning-tint px-1 whitespace-nowrap text-warning-fg [unicode-bidi:isolate]"
    >
      {name}
    </span>
  );
}
