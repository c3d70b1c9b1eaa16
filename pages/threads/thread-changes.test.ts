/*
 * Drives a thread's live state through pieces, log entries and views without a connection. States
 * are never changed in place, but the memory is: it carries the last number of each attempt and
 * the turns that are over. Each test therefore hands the memory from `begin` to the calls that
 * follow.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import {
  DeltaSchema,
  EntrySchema,
  InputKind,
  ViewSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { applyDeltas, applyEntries, applyView, streamMemory, type StreamMemory } from "./thread-changes.ts";
import { emptyThread, type ThreadLiveState } from "./thread-state.ts";

type Piece = Partial<MessageInitShape<typeof DeltaSchema>>;

function piece(seq: number, more: Piece = {}) {
  // The text is the piece's own number, so a joined text tells which pieces went in: 1 and 2 give
  // "1 2 ".
  const text = { kind: "text", text: `${seq} `, turnId: "t", messageId: "m", attempt: "a" };
  return create(DeltaSchema, { ...text, seq: BigInt(seq), ...more } as MessageInitShape<typeof DeltaSchema>);
}

function asking(seq: number, text: string, more: Piece = {}) {
  return piece(seq, { kind: "input", callId: "c", inputKind: InputKind.QUESTION, text, ...more });
}

function message(messageId: string, toolCalls: readonly { id: string; arguments: string }[] = []) {
  const value = { messageId, role: "agent", toolCalls: [...toolCalls] };
  return create(EntrySchema, { turnId: "t", body: { case: "message", value } });
}

function view(state: string, callIds: readonly string[] = []) {
  const questions = callIds.map((callId) => ({ callId }));
  return create(ViewSchema, { session: { turn: { id: "t", state } }, questions });
}

function begin(...pieces: readonly ReturnType<typeof piece>[]): [ThreadLiveState, StreamMemory, Set<string>] {
  // The memory holds this very set, so a test that adds an id to it later changes what the memory
  // counts as logged.
  const logged = new Set<string>();
  const memory = streamMemory(emptyThread, logged);
  return [applyDeltas(emptyThread, pieces, memory), memory, logged];
}

const textOf = (state: ThreadLiveState) => state.streaming.get("m")?.text;

test("pieces go in once and in order, and a new attempt starts over", () => {
  // Text and arguments share one numbering per attempt. The second 2 and the late 1 aren't above
  // the last number, 2, and are skipped; 3 then follows without a gap.
  const [state, memory] = begin(piece(1), piece(2), piece(2), piece(1), asking(3, '{"text":"Wh'));
  expect(textOf(state)).toBe("1 2 ");
  expect(state.inputs.get("c")).toMatchObject({ value: { text: "Wh" }, lost: false });

  // Attempt "b" has a numbering of its own, so its piece 1 counts although "a" got to 3. It
  // replaces the text and drops the draft that "a" wrote for the same message.
  const again = applyDeltas(state, [piece(1, { attempt: "b", text: "new" })], memory);
  expect(textOf(again)).toBe("new");
  expect(again.inputs.size).toBe(0);
  expect(applyDeltas(again, [piece(1, { attempt: "b" })], memory)).toBe(again);
});

test("a gap stops the arguments, and a replay after a new connection fills it", () => {
  // Piece 4 comes after 2, which marks the attempt as broken. Text goes on with 5, but the
  // arguments stay as they were before the gap.
  const [state, memory] = begin(piece(1), asking(2, '{"text":"W'), asking(4, "at"), piece(5));
  expect(textOf(state)).toBe("1 5 ");
  expect(state.inputs.get("c")).toMatchObject({ json: '{"text":"W', lost: true });
  expect([...state.broken]).toEqual(["a"]);

  // Piece 1 of a broken attempt clears its text, drafts and last number. Otherwise 1 to 5 would
  // all be skipped as old.
  const replay = [piece(1), asking(2, '{"text":"W'), asking(3, "h"), asking(4, "at"), piece(5), piece(6)];
  const whole = applyDeltas(state, replay, memory);
  expect(textOf(whole)).toBe("1 5 6 ");
  expect(whole.inputs.get("c")).toMatchObject({ value: { text: "What" }, lost: false });
  expect(whole.broken.size).toBe(0);
});

test("the log takes over what was written, with the call's final arguments", () => {
  const [state, memory, logged] = begin(piece(1), asking(2, '{"text":"Wh'));
  // The id has to be in the set before the entries are applied, because the streaming text is
  // dropped by looking there.
  logged.add("m");
  const call = { id: "c", arguments: '{"text":"Which?"}' };
  const next = applyEntries(state, [message("m", [call])], memory);
  expect([...next.streaming.keys()]).toEqual([]);
  expect(next.inputs.get("c")).toMatchObject({ value: { text: "Which?" }, logged: true });
  expect([...next.sawInput]).toEqual(["c"]);
  // The question itself is there now.
  expect(applyView(next, view("waiting", ["c"]), memory).inputs.size).toBe(0);
});

test("a turn that waits keeps the arguments, one that ended keeps nothing and hears nothing more", () => {
  const [state, memory] = begin(
    piece(1),
    asking(2, "{"),
    piece(0, { kind: "tool", callId: "x", activity: "started" }),
  );
  expect([...state.running]).toEqual(["x"]);
  const waiting = applyView(state, view("waiting"), memory);
  expect([waiting.streaming.size, waiting.running.size, waiting.inputs.size]).toEqual([0, 0, 1]);
  const ended = applyView(state, view("terminal"), memory);
  expect(ended.inputs.size).toBe(0);
  // The view put turn "t" among the ended ones, so the piece is dropped before its number is
  // looked at.
  expect(applyDeltas(ended, [piece(3)], memory)).toBe(ended);
});
