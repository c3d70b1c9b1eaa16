import { type ComponentType, useSyncExternalStore } from "react";
import { createListeners } from "~/pages/base/listeners.ts";
import { withoutPiledMarks } from "~/pages/base/piled-marks.ts";
import { DrawnApart } from "./drawn-apart.tsx";
import type { MarkdownProps } from "./markdown-links.ts";
import { PlainText } from "./plain-text.tsx";

type Renderer = ComponentType<MarkdownProps>;

/** Markdown whose renderer loads on its own, from the page's start: until it is there the text shows as it is. */
export const MarkdownText = markdownText(async () => (await import("./markdown-body.tsx")).default);

export function markdownText(load: () => Promise<Renderer>): Renderer {
  let body: Renderer | undefined;
  const listeners = createListeners();
  const start = async () => {
    try {
      body = await load();
    } catch {
      // The plain text stays readable for good.
      return;
    }
    listeners.tell();
  };
  if (typeof document !== "undefined") void start();

  return function LoadedMarkdown(props: MarkdownProps) {
    const Body = useSyncExternalStore(
      listeners.add,
      () => body,
      () => undefined,
    );
    const text = withoutPiledMarks(props.text);
    const plain = <PlainText>{text}</PlainText>;
    return Body ? (
      <DrawnApart item={text} instead={plain}>
        <Body {...props} text={text} />
      </DrawnApart>
    ) : (
      plain
    );
  };
}
