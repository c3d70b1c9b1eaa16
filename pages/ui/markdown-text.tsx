import { type ComponentType, useSyncExternalStore } from "react";
import type { MarkdownProps } from "./markdown-links.ts";

type Renderer = ComponentType<MarkdownProps>;

/** Markdown whose renderer loads on its own, from the page's start: until it is there the text shows as it is. */
export const MarkdownText = markdownText(async () => (await import("./markdown-body.tsx")).default);

export function markdownText(load: () => Promise<Renderer>): Renderer {
  let body: Renderer | undefined;
  const listeners = new Set<() => void>();
  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  };
  const start = async () => {
    try {
      body = await load();
    } catch {
      // The plain text stays readable for good.
      return;
    }
    for (const listener of listeners) listener();
  };
  if (typeof document !== "undefined") void start();

  return function LoadedMarkdown(props: MarkdownProps) {
    const Body = useSyncExternalStore(
      subscribe,
      () => body,
      () => undefined,
    );
    return Body ? <Body {...props} /> : <p className="wrap-anywhere whitespace-pre-wrap">{props.text}</p>;
  };
}
