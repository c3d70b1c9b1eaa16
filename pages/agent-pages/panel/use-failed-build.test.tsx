import { create } from "@bufbuild/protobuf";
import { renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useFailedBuild } from "./use-failed-build.ts";

test("a page whose making failed stays so while the agent does other things, and not once it is taken up again", () => {
  const turn = (id: string, state: string, more: object = {}) => create(TurnSchema, { id, state, ...more });
  const making = { building: "a.html" };
  const { result, rerender } = renderHook((shown) => useFailedBuild(shown, "a.html"), {
    initialProps: turn("1", "running", making),
  });
  const after = (next: ReturnType<typeof turn>) => {
    rerender(next);
    return [result.current.failed, result.current.withoutComputer];
  };
  expect(after(turn("1", "terminal", { outcome: "failed", failureCode: "no_computer" }))).toEqual([
    true,
    "1",
  ]);
  expect(after(turn("2", "terminal", { outcome: "completed" }))).toEqual([true, "1"]);
  expect(after(turn("3", "running", making))).toEqual([false, ""]);
  expect(after(turn("3", "terminal", { outcome: "completed" }))).toEqual([false, ""]);
});

test("a making that failed before the app was opened is known, and closes nothing any more", () => {
  const turn = { id: "1", state: "terminal", outcome: "failed", failureCode: "no_computer" };
  const found = (building: string) =>
    renderHook(() => useFailedBuild(create(TurnSchema, { ...turn, building }), "a.html")).result.current;
  expect(found("a.html")).toEqual({ turnId: "", failed: true, withoutComputer: "" });
  expect(found("b.html").failed).toBe(false);
});
