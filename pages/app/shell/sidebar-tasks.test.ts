import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { type Session, SessionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { taskIndexOf, taskSidebarState } from "./sidebar-tasks.ts";

type Init = Omit<MessageInitShape<typeof SessionSchema>, "$typeName">;

function session(init: Init): Session {
  return create(SessionSchema, init);
}

test.each<readonly [Init, string]>([
  [{ needsAttention: true, turn: { state: "terminal", outcome: "completed" } }, "needs"],
  [{ turn: { state: "terminal", outcome: "completed" } }, "done"],
  [{ turn: { state: "terminal", outcome: "aborted" } }, "stopped"],
  [{ turn: { state: "terminal", outcome: "failed" } }, "failed"],
  [{}, "queued"],
  [{ turn: { state: "queued" } }, "queued"],
  [{ turn: { state: "waiting", waitingOn: "capacity" } }, "queued"],
  [{ turn: { state: "waiting", waitingOn: "media" } }, "working"],
  [{ turn: { state: "running" } }, "working"],
])("%j is %s", (init, state) => {
  expect(taskSidebarState(session(init))).toBe(state);
});

test("each conversation lists its own open tasks, those that need the person first", () => {
  const task = (id: string, seconds: number, init: Init = {}) =>
    session({
      id,
      title: id,
      parentSessionId: "chat",
      depth: 1,
      createdAt: { seconds: BigInt(seconds) },
      turn: { state: "running" },
      ...init,
    });
  const { byParent, bySpace, activeChats } = taskIndexOf([
    session({ id: "chat", main: true, turn: { state: "waiting" } }),
    session({ id: "space-chat", main: true, spaceId: "kiln", turn: { state: "running" } }),
    task("old", 1),
    task("new", 9),
    task("asks", 2, { needsAttention: true }),
    task("asks later", 3, { needsAttention: true }),
    task("ended", 10, { turn: { state: "terminal", outcome: "failed" } }),
    task("shared", 4, { parentSessionId: "space-chat", spaceId: "kiln" }),
    task("under the shared one", 5, { parentSessionId: "shared", spaceId: "kiln", depth: 2 }),
  ]);
  const ids = (items: readonly { readonly id: string }[] = []) => items.map(({ id }) => id);
  expect(ids(byParent.get("chat"))).toEqual(["asks later", "asks", "new", "old"]);
  expect(ids(bySpace.get("kiln"))).toEqual(["shared"]);
  expect([...activeChats]).toEqual(["kiln"]);
});
