import type { FoldedText, TextMatch } from "~/pages/viewers/find/normalised-text.ts";
import { isQuoteAmbiguous } from "~/pages/viewers/find/quote-anchor.ts";
import { AnnotationDetail } from "./annotation-detail.tsx";
import { passagePageIndex } from "./locate-passages.ts";
import type { NoteDraft } from "./note-draft.ts";

interface PassageHeadingProps {
  readonly note: NoteDraft;
  readonly found: TextMatch | undefined;
  readonly texts: readonly FoldedText[] | undefined;
  readonly hasPages: boolean;
}

/** What a note on a passage is about, over its text. */
export function PassageHeading({ note, found, texts, hasPages }: PassageHeadingProps) {
  const { passage } = note;
  return (
    <>
      <AnnotationDetail
        annotation={found && hasPages ? { ...note, page: found.index + 1 } : note}
        lost={texts !== undefined && !found}
      />
      {texts && passage && isQuoteAmbiguous(texts, passage, passagePageIndex(note)) && (
        <p className="text-meta">
          These words appear more than once here, with the same words around them. Say which one you mean.
        </p>
      )}
    </>
  );
}
