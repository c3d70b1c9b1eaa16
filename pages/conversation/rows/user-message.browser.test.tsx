import "~/pages/ui/styles.css";
import { render } from "@testing-library/react";
import { expect, test } from "vitest";
import MarkdownBody from "~/pages/ui/markdown-body.tsx";
import { PlainText } from "~/pages/ui/plain-text.tsx";
import { UserMessage } from "./user-message.tsx";

const brackets = "()".repeat(5000);

/** How long the browser takes to shape all letters of an element anew. */
function shapingMs(element: HTMLElement): number {
  element.getBoundingClientRect();
  element.style.zoom = "1.1";
  const start = performance.now();
  element.getBoundingClientRect();
  return performance.now() - start;
}

const drawings = {
  "a person’s own message": <UserMessage requestId="1" text={brackets} isShared={false} />,
  Markdown: <MarkdownBody text={brackets} />,
  "plain text": <PlainText>{brackets}</PlainText>,
};

test.each(Object.entries(drawings))("a long row of brackets doesn’t hold up the app as %s", (_, long) => {
  const { container: ordinary } = render(<p className="wrap-anywhere">{brackets}</p>);
  const { container } = render(long);
  expect(container.textContent).toContain(brackets);
  expect(shapingMs(container)).toBeLessThan(shapingMs(ordinary) / 4);
});
