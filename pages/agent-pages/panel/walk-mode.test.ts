import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { walkModeOf } from "./walk-mode.ts";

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
    const making = { turnId: "1", stage: 1, failure: "" } as const;
    const page = { making, building: true, presented: false };
    expect(walkModeOf({ ...page, turn: turn("1", own), look: turn("2", look) })).toBe(mode);
  },
);
