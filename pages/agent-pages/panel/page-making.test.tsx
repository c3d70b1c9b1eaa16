import { create } from "@bufbuild/protobuf";
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { makingAfter, neverMade, usePageMaking } from "./page-making.ts";

const page = { path: "a.html", entries: [], running: new Set<string>(), begun: true, presented: false };
const turn = (id: string, state: string, more: object = {}) => create(TurnSchema, { id, state, ...more });
const lost = { outcome: "failed", failureCode: "no_computer" };

test("a page whose making failed stays so while the agent does other things, and not once it is taken up again", () => {
  const making = { building: "a.html" };
  let known = neverMade;
  const after = (next: ReturnType<typeof turn>) => {
    known = makingAfter(known, { ...page, turn: next });
    return [known.turnId, known.stage, known.failure];
  };
  expect(after(turn("1", "running", making))).toEqual(["1", 1, ""]);
  expect(after(turn("1", "terminal", lost))).toEqual(["1", 1, "no_computer"]);
  expect(after(turn("2", "terminal", { outcome: "completed" }))).toEqual(["1", 1, "no_computer"]);
  expect(after(turn("3", "running", making))).toEqual(["3", 1, ""]);
  expect(after(turn("3", "terminal", { outcome: "completed" }))).toEqual(["3", 1, ""]);
});

test("a making that ends for want of a computer is told once, also to a panel that is opened again", () => {
  const onNoComputer = vi.fn<() => void>();
  const open = (initialProps: ReturnType<typeof turn>) =>
    renderHook((shown) => usePageMaking("a", { ...page, turn: shown }, onNoComputer), { initialProps });
  const ended = turn("1", "terminal", lost);
  const first = open(turn("1", "running", { building: "a.html" }));
  expect(onNoComputer).not.toHaveBeenCalled();
  first.rerender(ended);
  first.unmount();
  expect(open(ended).result.current.failure).toBe("no_computer");
  expect(onNoComputer).toHaveBeenCalledOnce();
});

test("a making that failed before the app was opened is known, and closes nothing any more", () => {
  const found = (building: string) =>
    makingAfter(neverMade, { ...page, turn: turn("1", "terminal", { ...lost, building }) });
  expect(found("a.html")).toEqual({ turnId: "", stage: 0, failure: "failed" });
  expect(found("b.html")).toBe(neverMade);
});
