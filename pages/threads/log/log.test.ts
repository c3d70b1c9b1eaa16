/*
 * Exercises the functions that turn a thread's log into what its rows show: row order, receipts,
 * turn blocks, folded steps, offers, day headings and clauses about tasks and asks. Most tests
 * build a small log with the sample helpers, whose entries are numbered from 1 and share the turn
 * "t" unless told otherwise, and compare the result with plain strings or objects.
 */
import { expect, test } from "vitest";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { collectCallFacts } from "./call-facts.ts";
import { closedAskClauses, type ClosedAskItem, taskActClauses } from "./clauses.ts";
import { dayStarts } from "./day-starts.ts";
import { lastReceipt } from "./delivery-receipt.ts";
import { isFreshLookWait } from "./fresh-look.ts";
import { joinCutMessages } from "./joined-entries.ts";
import { looksLikePath } from "./path-texts.ts";
import { keepRowOrder } from "./row-order.ts";
import { agent, call, logOf, outcome, person, result } from "./sample-log.ts";
import { thoughtSpans, thoughtText } from "./thought-spans.ts";
import { turnBlocks } from "./turn-blocks.ts";

test("rows that were seen keep their order, and new ones go where they belong", () => {
  const rows = [
    { id: "old", seq: 1n },
    { id: "b", seq: 5n },
    { id: "line", seq: 5n, inPlace: true },
    { id: "status", waits: true },
    { id: "a", seq: 6n },
    { id: "new", seq: 7n },
    { id: "its line", seq: 7n, inPlace: true },
  ];
  const ids = (remembered?: Parameters<typeof keepRowOrder>[1]) =>
    keepRowOrder(rows, remembered).map(({ id }) => id);
  // The remembered order puts "a" before "b" although its seq is higher, 6 against 5. "line"
  // shares seq 5 with "b" and stays right behind it, and the row that waits comes last with or
  // without a memory.
  expect(ids({ ids: ["a", "b"], floor: 5n })).toEqual(["old", "a", "b", "line", "new", "its line", "status"]);
  expect(ids()).toEqual(["old", "b", "line", "a", "new", "its line", "status"]);
});

test.each([
  ["the log's last", [], "logged read"],
  ["one on its way", [["new", "sending", false]], "new sending"],
  ["one that the service holds", [["new", "delivered", false]], "new delivered"],
  ["none that waits in the queue", [["new", "delivered", true]], "logged read"],
  [
    "the newest of several",
    [
      ["one", "delivered", false],
      ["two", "sending", true],
    ],
    "two sending",
  ],
] as const)("of all messages, only %s tells how far it got", (_, unlogged, told) => {
  // The person's message ends the log with no agent text after it, so "logged read" is what
  // remains when no unlogged message qualifies. In the last case "two" wins despite being queued,
  // because it is still sending.
  const log = logOf(agent("Hello"), person("logged"));
  const own = unlogged.map(([requestId, status, queued]) => ({ requestId, status, queued, parent: false }));
  const { messageId, receipt } = lastReceipt(own, log, false)!;
  expect(`${messageId} ${receipt}`).toBe(told);
});

test("a turn is cut where the person spoke after the agent had written", () => {
  const log = logOf(
    person("one"),
    person("two"),
    agent("Working", [call("a")]),
    person("three"),
    agent("An ans", [], { message: { cut: true } }),
    person("four"),
    agent("", [call("ask", StepKind.UNSPECIFIED, { shown: { case: "question", value: true } })]),
    result("ask"),
  );
  const { of, read } = turnBlocks(log);
  // "one" and "two" share block 0, as the agent had written nothing between them. "three" and
  // "four" open blocks 1 and 2, and so does the answer to the question call, which lands in block
  // 3 without a message from the person.
  expect([...of.values()]).toEqual(["t:0", "t:0", "t:0", "t:1", "t:1", "t:2", "t:2", "t:3"]);
  expect([...read.values()]).toEqual(["added", "added", "cut"]);
});

test("steps fold behind the time from the person's message to the last answer", () => {
  const log = logOf(
    person("Go", { at: 100 }),
    agent("", [call("start", StepKind.START_TASK), call("bad"), call("run")], { at: 110 }),
    agent("Done", [], { at: 161 }),
  );
  // Varies only the quiet calls, with no message treated specially by the last argument's constant
  // false.
  const spanOf = (quiet: readonly string[]) =>
    thoughtSpans(log, turnBlocks(log).of, new Set(quiet), () => false).get("t:0");
  const span = spanOf(["bad"])!;
  // "bad" is quiet, so the span names "run", the last call that isn't. It begins at entry 2, the
  // agent's first, though its time counts from the person's message: 161 - 100 = 61 seconds, or 1m
  // 1s.
  expect(span).toMatchObject({ call: "run", first: 2n });
  expect(thoughtText(span)).toBe("Thought for 1m 1s");
  // Equal times still read as one second, not zero.
  expect(thoughtText({ from: 5, to: 5 })).toBe("Thought for 1s");
  // With "run" quiet too, no span is left, even though the call that starts a task remains.
  expect(spanOf(["bad", "run"])).toBeUndefined();
});

const ended = { id: "t", state: "terminal", waitingOn: "" };

test("an offer stands until somebody speaks, and a failure stays quiet when the turn got over it", () => {
  const replies = call("offer", StepKind.UNSPECIFIED, {
    shown: { case: "replies", value: { replies: [{ label: "Yes" }] } },
  });
  // Neither the offer's own result nor more text from the agent withdraws it; the offer moves
  // under the newest text, "Tell me". A message from the person does withdraw it.
  const lines = [agent("Shall I?", [replies]), result("offer"), agent("Tell me")];
  expect(collectCallFacts(logOf(...lines), ended, []).offer).toMatchObject({
    callId: "offer",
    under: "Tell me",
  });
  expect(collectCallFacts(logOf(...lines, person("No")), ended, []).offer).toBeUndefined();

  const broken = [
    agent("", [call("b"), call("a")]),
    result("b", "x", { error: true }),
    result("a", "x", { error: true }),
  ];
  // The ids come out as "a b" although "b" was called and answered first. The same failures are no
  // longer quiet once the turn itself fails.
  expect(collectCallFacts(logOf(...broken, outcome("completed")), ended, []).quiet).toBe("a b");
  expect(collectCallFacts(logOf(...broken, outcome("failed")), ended, []).quiet).toBe("");
});

test("a message that the agent was cut off in is one with its continuation, and stays the same value", () => {
  const cut = { message: { cut: true } };
  const log = logOf(
    agent("One, ", [], cut),
    result("x"),
    agent("two, ", [], cut),
    agent("three"),
    agent("four"),
  );
  const joined = joinCutMessages(log);
  // Entries 1 and 3 are taken up into entry 4, and the result at 2 stays. "four" stays apart,
  // because "three" wasn't cut.
  expect(joined.map(({ seq }) => seq)).toEqual([2n, 4n, 5n]);
  expect(joined[1]!.body.value).toMatchObject({ messageId: "three", text: "One, two, three" });
  // Identity, not just equality: joining the same entry objects again has to hand back the kept
  // copy.
  expect(joinCutMessages(log)[1]).toBe(joined[1]);
});

test("a day begins with the person, not in the middle of the agent's work", () => {
  // Months count from 0, so 4 is May. The dates are built in local time, as the code under test
  // reads them, so the expected day doesn't depend on the time zone.
  const at = (day: number, hour: number) => new Date(2026, 4, day, hour).getTime() / 1000;
  const log = logOf(
    person("evening", { at: at(3, 23) }),
    agent("night", [], { at: at(4, 1) }),
    person("morning", { at: at(4, 9), turn: "u" }),
  );
  const { of } = turnBlocks(log);
  const today = new Date(2026, 4, 4).toDateString();
  // The agent's entry at 1:00 on the 4th stays with the evening of the 3rd, so the heading waits
  // for the person's message at entry 3. With earlier entries to load, the first entry gets a
  // heading as well, which makes two.
  expect(dayStarts(log, of, false)).toEqual({ days: new Map([[3n, today]]), last: today });
  expect(dayStarts(log, of, true).days.size).toBe(2);
});

test("what the agent did with its tasks is told once for all that fared the same", () => {
  const act = (taskId: string, name: "answered" | "stopped") => ({
    key: taskId + name,
    taskId,
    title: taskId,
    act: name,
  });
  // The repeated "answered" is dropped, so these four tasks share the key "answered stopped". Four
  // is over the limit of three links, so two are shown and 4 - 2 = 2 are counted.
  const marks = ["a", "b", "c", "d"].flatMap((id) => [
    act(id, "answered"),
    act(id, "answered"),
    act(id, "stopped"),
  ]);
  const link = (id: string) => ({ taskId: id, title: id });
  expect(taskActClauses([...marks, act("e", "answered")])).toEqual([
    {
      key: "answered stopped",
      verb: "Answered and stopped",
      body: [link("a"), ", ", link("b"), " and ", "2 more"],
    },
    { key: "answered", verb: "Answered", body: [link("e")] },
  ]);
});

test("one closed ask is told whole, several are counted", () => {
  const ask = (id: string, state: string, verb: string): ClosedAskItem => ({
    id,
    at: 0,
    state,
    verb,
    about: "Which cup?",
    noun: "question",
  });
  const told = (...items: readonly ClosedAskItem[]) =>
    closedAskClauses(items).map(({ verb, body }) => `${verb} ${body.map(String).join("")}`);
  const answered = ask("1", "answered", "Answered");
  expect(told({ ...answered, answer: "Blue, red" })).toEqual(["Answered “Which cup?”: Blue, red"]);
  // "Skipped" is given first but told second, since states follow a fixed order rather than that
  // of the items. Only the first count names the noun.
  expect(told(ask("0", "skipped", "Skipped"), answered, { ...answered, id: "2" })).toEqual([
    "Answered 2 questions",
    "Skipped 1",
  ]);
});

test("a turn waits for a fresh look only when a look started all that it waits for", () => {
  const id = "22222222-2222-4222-8222-222222222222";
  const look = [agent("", [call("look", StepKind.LOOK)]), result("look", `{"subagent_id":"${id}"}`)];
  const wait = agent("", [
    call("wait", StepKind.AWAIT_TASKS, { arguments: JSON.stringify({ subagent_ids: [id] }) }),
  ]);
  expect(isFreshLookWait(logOf(...look, wait))).toBe(true);
  // The same wait without the look before it: nothing shows that a look started the task, so it
  // counts as ordinary work.
  expect(isFreshLookWait(logOf(wait))).toBe(false);
  // Once the wait is answered, the newest message with calls has none pending.
  expect(isFreshLookWait(logOf(...look, wait, result("wait")))).toBe(false);
});

// A slash is neither needed nor enough: "cup.png" passes without one, while "3/4" and
// "render(a/b)" fail with one.
test.each([
  ["images/cup.png", true],
  ["cup.png", true],
  ["3/4", false],
  ["https://zumo.example/a", false],
  ["render(a/b)", false],
  ["cup", false],
])("%s names a file: %s", (text, isPath) => {
  expect(looksLikePath(text)).toBe(isPath);
});
