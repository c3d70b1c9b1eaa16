import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { makingAfter, neverMade } from "./page-making.ts";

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

test("a making that failed before the app was opened is known, and closes nothing any more", () => {
  const found = (building: string) =>
    makingAfter(neverMade, { ...page, turn: turn("1", "terminal", { ...lost, building }) });
  expect(found("a.html")).toEqual({ turnId: "", stage: 0, failure: "failed" });
  expect(found("b.html")).toBe(neverMade);
});
