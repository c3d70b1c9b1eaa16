import { create } from "@bufbuild/protobuf";
import { renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { usePageBuild } from "./use-page-build.ts";

test.each([
  ["", "", "walk"],
  ["approval", "", "wait"],
  // The turn itself waits for the task that looks at its page.
  ["subagents", "", "walk"],
  ["subagents", "approval", "wait"],
])(
  "while its turn waits for “%s” and the fresh look at it for “%s”, a page shows as %s",
  (own, look, mode) => {
    const turn = (id: string, waitingOn: string) =>
      create(TurnSchema, { id, state: waitingOn ? "waiting" : "running", waitingOn });
    const page = { path: "a.html", entries: [], running: new Set<string>(), begun: true, presented: false };
    const { result } = renderHook(() =>
      usePageBuild({ ...page, turn: turn("1", own), look: turn("2", look), building: true }),
    );
    expect(result.current.mode).toBe(mode);
  },
);
