import "~/pages/ui/styles.css";
import { render } from "@testing-library/react";
import { beforeAll, expect, test } from "vitest";
import MarkdownBody from "~/pages/ui/markdown-body.tsx";
import { PlainText } from "~/pages/ui/plain-text.tsx";
import { UserMessage } from "./user-message.tsx";

const brackets = "()".repeat(10_000);

/** How long the browser takes at least to shape all letters of an element anew. What else the machine does only adds. */
function shapingMs(element: HTMLElement): number {
  const times = ["1.1", "1.2", "1.3"].map((zoom) => {
    element.style.zoom = zoom;
    const start = performance.now();
    element.getBoundingClientRect();
    return performance.now() - start;
  });
  return Math.min(...times);
}

const drawings = {
  "a person’s own message": <UserMessage requestId="1" text={brackets} isShared={false} />,
  Markdown: <MarkdownBody text={brackets} />,
  "plain text": <PlainText>{brackets}</PlainText>,
};

let ordinaryMs = 0;
beforeAll(() => {
  ordinaryMs = shapingMs(render(<p className="wrap-anywhere">{brackets}</p>).container);
});

test.each(Object.entries(drawings))("a long row of brackets doesn’t hold up the app as %s", (_, long) => {
  const { container } = render(long);
  expect(container.textContent).toContain(brackets);
  expect(shapingMs(container)).toBeLessThan(ordinaryMs / 4);
});
