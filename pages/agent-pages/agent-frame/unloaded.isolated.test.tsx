// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { AgentFrame } from "./agent-frame.tsx";

vi.mock("./framed-page.tsx", () => {
  throw new Error("The network is gone.");
});

test("a page that the app can't load says so in its place, and its question can still be answered", async () => {
  const onLoaded = vi.fn<() => void>();
  render(
    <AgentFrame
      workspaceId="w"
      sessionId="s"
      ui="apps/brief.html"
      shown={{
        kind: "question",
        ask: "a",
        text: "Which?",
        revisionId: "",
        open: {
          id: "a",
          sent: undefined,
          error: null,
          answer: () => Promise.resolve(true),
          skip: () => {},
          onDone: () => {},
          fallback: <input aria-label="Answer" />,
        },
      }}
      onLoaded={onLoaded}
    />,
  );
  await screen.findByText("This page couldn’t be opened. Reload to try again. Answer here instead.");
  expect(screen.getByRole("textbox", { name: "Answer" })).toBeDefined();
  await expect.poll(() => onLoaded).toHaveBeenCalledOnce();
});
