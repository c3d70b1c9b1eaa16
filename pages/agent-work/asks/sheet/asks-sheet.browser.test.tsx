import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render } from "@testing-library/react";
import { useRef, useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { QuestionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { QuestionCard } from "../questions/question-card.tsx";
import { type Ask, AsksSheet } from "./asks-sheet.tsx";

function Chat({ onAllow }: { readonly onAllow: () => void }) {
  const [isAsked, setAsked] = useState(true);
  const list = useRef<HTMLDivElement>(null);
  const ask = (key: string, name: string, onClick: () => void): Ask => ({
    key,
    sessionId: "s",
    who: "Zumo",
    linked: false,
    node: (
      <button type="button" data-option="1" style={{ width: 300, height: 100 }} onClick={onClick}>
        {name}
      </button>
    ),
  });
  const asks = [
    ...(isAsked ? [ask("question", "Skip", () => setAsked(false))] : []),
    ask("command", "Allow", onAllow),
  ];
  return (
    <div ref={list} style={{ position: "relative", marginTop: 300 }}>
      <AsksSheet asks={asks} list={list} />
    </div>
  );
}

test("what was meant for a question that has gone allows nothing", async () => {
  let allowed = 0;
  render(<Chat onAllow={() => allowed++} />);
  const card = () => document.querySelector<HTMLElement>("[data-ask]:not([hidden])")!;
  await expect.poll(() => card().inert).toBe(false);
  await userEvent.dblClick(page.getByRole("button", { name: "Skip" }));
  expect(card().textContent).toBe("Allow");
  document.querySelector<HTMLElement>(".work-ask-sheet")!.focus();
  await userEvent.keyboard("1");
  expect(allowed).toBe(0);

  await expect.poll(() => card().inert).toBe(false);
  await userEvent.keyboard("1");
  expect(allowed).toBe(1);
});

test("a press that a new question doesn't take leaves the keyboard where it was", async () => {
  const { unmount } = render(<Chat onAllow={() => undefined} />);
  const sheet = document.querySelector<HTMLElement>(".work-ask-sheet")!;
  const card = sheet.querySelector<HTMLElement>("[data-ask]:not([hidden])")!;
  // What a card doesn't take falls through to the sheet, which would get the focus.
  const takesFocus = () => sheet.dispatchEvent(new MouseEvent("mousedown", { cancelable: true }));
  expect([card.inert, takesFocus()]).toEqual([true, false]);
  await expect.poll(() => card.inert).toBe(false);
  expect(takesFocus()).toBe(true);
  unmount();
});

test("a question with many options keeps its buttons in view, also when it has just come", async () => {
  const seconds = BigInt(Math.floor(Date.now() / 1000));
  const options = Array.from({ length: 30 }, (_, index) => `Option ${index}`);
  const question = create(QuestionSchema, { id: "long", text: "Which?", options, createdAt: { seconds } });
  const node = <QuestionCard workspaceId="" question={question} onDone={() => undefined} />;
  function Asked() {
    const list = useRef<HTMLDivElement>(null);
    return (
      <>
        <div ref={list} style={{ height: 300 }} />
        <AsksSheet asks={[{ key: "long", sessionId: "s", who: "Zumo", linked: false, node }]} list={list} />
      </>
    );
  }
  render(
    <QueryClientProvider client={new QueryClient()}>
      <Asked />
    </QueryClientProvider>,
  );
  const sheet = document.querySelector<HTMLElement>(".work-ask-sheet")!;
  const skip = page.getByRole("button", { name: "Skip this question" });
  await expect.poll(() => sheet.scrollHeight).toBeGreaterThan(600);
  await expect
    .poll(() => skip.element().getBoundingClientRect().bottom)
    .toBeLessThanOrEqual(sheet.getBoundingClientRect().bottom);
});

test("a question that still moves into place has no scroll bars", () => {
  const node = <p style={{ height: 100, transform: "translateY(12px)" }}>Which?</p>;
  function Asked() {
    const list = useRef<HTMLDivElement>(null);
    return (
      <>
        <div ref={list} style={{ height: 300 }} />
        <AsksSheet asks={[{ key: "short", sessionId: "s", who: "Zumo", linked: false, node }]} list={list} />
      </>
    );
  }
  render(<Asked />);
  const sheet = document.querySelector<HTMLElement>(".work-ask-sheet")!;
  expect(sheet.scrollHeight).toBeGreaterThan(sheet.clientHeight);
  expect(getComputedStyle(sheet).overflowY).toBe("visible");
});
