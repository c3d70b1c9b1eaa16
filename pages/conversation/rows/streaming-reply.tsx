import { memo, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useStreamingReply } from "~/pages/threads/thread.ts";
import type { MarkdownLinks } from "~/pages/ui/markdown-links.ts";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { splitMarkdownBlocks } from "./markdown-blocks.ts";
import { useMessageLinks } from "./message-links.tsx";
import { leaveReply } from "./reply-landing.ts";
import { streamingVeil } from "./streaming-veil.ts";
import "./rows.css";

interface StreamingReplyProps {
  /** The agent's. */
  readonly name: string;
  readonly workspaceId: string;
  readonly sessionId: string;
  readonly messageId: string;
}

/** An answer while it is being written. Only this row follows its text. */
export const StreamingReply = memo(function StreamingReply({
  name,
  workspaceId,
  sessionId,
  messageId,
}: StreamingReplyProps) {
  const reply = useStreamingReply(workspaceId, sessionId, messageId);
  const outer = useRef<HTMLDivElement>(null);
  const inner = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!outer.current || !inner.current) return undefined;
    return openWith(outer.current, inner.current, messageId);
  }, [messageId]);
  const links = useMessageLinks();
  const text = reply?.text ?? "";
  const blocks = useMemo(() => splitMarkdownBlocks(text), [text]);
  return (
    <div ref={outer} data-row={`m-${messageId}`} aria-busy className="work-opening">
      <div ref={inner} role="group" aria-label={name} className="work-markdown">
        {blocks.map((block, index) => (
          // A block stays in its place for as long as the same attempt goes on.
          <StreamingBlock key={`${reply?.attempt} ${index}`} text={block} links={links} />
        ))}
      </div>
    </div>
  );
});

/** Follows the text's height with a motion. Returns the function that hands over to the finished message. */
function openWith(outer: HTMLElement, inner: HTMLElement, messageId: string): () => void {
  const since = performance.now();
  outer.style.height = "0";
  // Asking for the box makes the browser draw the start.
  outer.getBoundingClientRect();
  // Asked for its height instead, the element would have the page laid out once more, in every frame.
  const observer = new ResizeObserver(([size]) => {
    outer.style.height = `${size!.borderBoxSize[0]!.blockSize}px`;
  });
  observer.observe(inner);
  return () => {
    observer.disconnect();
    leaveReply(messageId, outer, since);
  };
}

interface StreamingBlockProps {
  readonly text: string;
  readonly links: MarkdownLinks;
}

/** One block of a growing text; only the last one is drawn again. */
const StreamingBlock = memo(function StreamingBlock({ text, links }: StreamingBlockProps) {
  const length = text.trimEnd().length;
  const [lengths, setLengths] = useState<readonly number[]>([length]);
  if (lengths.at(-1) !== length) setLengths([...lengths, length]);
  const plugins = useMemo(() => [[streamingVeil, { lengths }] as [typeof streamingVeil, object]], [lengths]);
  return <MarkdownText text={text} links={links} rehypePlugins={plugins} />;
});
