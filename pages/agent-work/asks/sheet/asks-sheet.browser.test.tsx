import { render } from "@testing-library/react";
import { useRef, useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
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
