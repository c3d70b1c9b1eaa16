import type { ComponentType } from "react";
import { withoutPiledMarks } from "~/pages/base/piled-marks.ts";
import { DrawnApart } from "./drawn-apart.tsx";
import { loadedLater } from "./loaded-later.tsx";
import type { MarkdownProps } from "./markdown-links.ts";
import { PlainText } from "./plain-text.tsx";

type Renderer = ComponentType<MarkdownProps>;

/** Markdown whose renderer loads on its own, from the page's start: until it is there the text shows as it is. */
export const MarkdownText = markdownText(async () => (await import("./markdown-body.tsx")).default);

export function markdownText(load: () => Promise<Renderer>): Renderer {
  const Body = loadedLater(() => load().catch(() => PlainBody));
  if (typeof document !== "undefined") Body.preload();

  return function ReadableMarkdown(props: MarkdownProps) {
    const text = withoutPiledMarks(props.text);
    const plain = <PlainText>{text}</PlainText>;
    return (
      <DrawnApart item={text} instead={plain}>
        <Body {...props} text={text} meanwhile={plain} />
      </DrawnApart>
    );
  };
}

/** The plain text stays readable for good. */
function PlainBody({ text }: MarkdownProps) {
  return <PlainText>{text}</PlainText>;
}
