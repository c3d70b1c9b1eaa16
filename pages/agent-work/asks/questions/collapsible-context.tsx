import { useRef, useState } from "react";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { useOverflow } from "../use-overflow.ts";
import { markdownToOneLine } from "./markdown-to-one-line.ts";

interface CollapsibleContextProps {
  readonly id: string;
  /** Markdown. */
  readonly text: string;
}

/** What the agent tells about its question: a few lines of it, or all. */
export function CollapsibleContext({ id, text }: CollapsibleContextProps) {
  const [isOpen, setOpen] = useState(false);
  const brief = useRef<HTMLParagraphElement>(null);
  const isCut = useOverflow(brief, !isOpen);
  return (
    <>
      <div id={id}>
        {isOpen ? (
          <MarkdownText text={text} />
        ) : (
          <p ref={brief} className="line-clamp-3">
            {markdownToOneLine(text)}
          </p>
        )}
      </div>
      {(isOpen || isCut) && (
        <ShowMore open={isOpen} onOpenChange={setOpen} controls={id} className="w-fit">
          {isOpen ? "Show less" : "Show more"}
        </ShowMore>
      )}
    </>
  );
}
