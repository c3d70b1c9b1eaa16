/*
 * Runs threadStatus through a table of situations and compares the words it gives back. Each row
 * names only what differs from a quiet, running turn, and the test body fills in the rest. From
 * the row's log it builds the entries, then the turn, then the call facts, so all three describe
 * the same moment. An empty expected text means there is nothing to tell, or that the rows of the
 * chat tell it already.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { InputKind, StepKind, TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { collectCallFacts } from "~/pages/threads/log/call-facts.ts";
import { agent, call, type Line, logOf, person, result } from "~/pages/threads/log/sample-log.ts";
import { threadStatus } from "./thread-status.ts";

type Activity = Parameters<typeof threadStatus>[0];
/**
 * The session, entries and facts are left out because the test body derives them from state,
 * waitingOn and log.
 */
type Case = Partial<Omit<Activity, "session" | "facts" | "entries">> & {
  readonly state?: string;
  readonly waitingOn?: string;
  readonly log?: readonly Line[];
};

const reply = { turnId: "t", messageId: "m" };
const question = { id: "ask", shown: { case: "question", value: true } } as const;
/**
 * With nothing running, this draft alone makes the rows count as telling it, since a check over no
 * calls passes.
 */
const drafted = { ...reply, callId: "ask", kind: InputKind.QUESTION, lost: false, logged: false };

test.each<[string, Case, string]>([
  ["a turn that has begun", {}, "Thinking it through"],
  ["a message on its way", { state: "terminal", sending: true }, "Thinking it through"],
  ["nothing at all", { state: "terminal" }, ""],
  [
    "a wait for pictures",
    { state: "waiting", waitingOn: "media" },
    "Waiting for the images and clips to be made.",
  ],
  ["a wait for the person", { state: "waiting", waitingOn: "answer" }, ""],
  ["a reply that streams in", { streaming: [reply] }, ""],
  ["a reply that streams in and is being stopped", { streaming: [reply], stopping: true }, "Stopping"],
  ["a question that is being drafted", { inputs: [drafted] }, ""],
  [
    "a step with a row of its own",
    { log: [agent("", [call("c", StepKind.RESEARCH)])], running: [{ callId: "c" }] },
    "",
  ],
  [
    "what holds up a step that had begun",
    {
      state: "waiting",
      waitingOn: "computer",
      log: [agent("", [call("c", StepKind.RENDER)])],
      running: [{ callId: "c" }],
    },
    "Waiting for a computer.",
  ],
  [
    "a question that was answered",
    { log: [agent("", [question]), result("ask")], state: "running" },
    "Thinking it through",
  ],
])("tells %s", (_, { state = "running", waitingOn = "", log = [], ...activity }, text) => {
  // A log opens with the person's message, even where the row gives none.
  const entries = logOf(person("Hello"), ...log);
  const turn = create(TurnSchema, { id: "t", state, waitingOn });
  expect(
    threadStatus({
      session: { turn },
      entries,
      running: [],
      streaming: [],
      inputs: [],
      sending: false,
      stopping: false,
      waits: false,
      taskLog: false,
      facts: collectCallFacts(entries, turn, activity.running ?? []),
      ...activity,
    }),
  ).toBe(text);
});
