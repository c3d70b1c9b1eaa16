/*
 * Builds scenes around what a task's log and the log of its chat can hold: priced runs, commands
 * in their end states, refused steps, and messages between chat and task. Most entries describe
 * one task and leave the chat around it to a helper. Those that need the task's id inside a call's
 * arguments take the ids apart themselves. Calls, results, works and presented files are joined by
 * plain string ids, so an id has to be changed wherever it appears.
 */
import {
  CommandRunState as Run,
  StepKind,
  type WorkSchema,
  WorkState,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, type Line, outcome, person, result } from "~/pages/threads/log/sample-log.ts";
import { chatWithTasks, endLines, type Init, type MakeScene, type TaskInit } from "../scene.ts";
import { made, resultWith } from "./made-files.ts";
import { processResult, readingSteps, step } from "./steps.ts";

/**
 * The turn of a task that still works. It has no outcome yet, hence the empty string.
 */
const running = { state: "running", outcome: "" } as const;
/**
 * Gives 24 lines, from "frame 1: ok" to "frame 24: ok", as an example of long output.
 */
const renderLog = Array.from({ length: 24 }, (_, index) => `frame ${index + 1}: ok\n`).join("");

/** Every way in which a command ends, by the state it ends in. */
const endedCommands: readonly (readonly [id: string, words: string, state: Run, output: string])[] = [
  ["fine", "Counting the takes", Run.COMPLETED, "48\n"],
  ["long", "Checking every frame", Run.COMPLETED, renderLog],
  ["failed", "Rendering the preview", Run.FAILED, "render: no folder named takes\n"],
  ["cancelled", "Sorting by sharpness", Run.CANCELLED, "12 of 48 sorted\n"],
  ["late", "Waiting for the renderer", Run.TIMED_OUT, ""],
  ["unknown", "Copying the takes", Run.OUTCOME_UNKNOWN, "copied 30 files\n"],
];

/**
 * Each code is at once the id of its call, part of the description and the error in the result, so
 * a code listed twice would give two calls the same id.
 */
const failureCodes = [
  "denied",
  "approval_expired",
  "approval_withdrawn",
  "not_allowed",
  "runtime_declined",
  "command_gone",
  "no_access",
  "no_computer",
  "computer_unavailable",
  "computer_lost",
  "drive_off",
  "cloud_computer_limit",
  "no_gpu",
  "gpu_funds",
];

/** What the log of a task, and that of the chat above it, can hold. */
export const taskLogs: Readonly<Record<string, MakeScene>> = {
  "task-zm-lineage": logOfTask({
    title: "Stills for the shop",
    lines: [
      ...workLines("first", "Draw the table", { state: WorkState.DONE, madeCount: 1 }),
      ...workLines("second", "Warm it up", { state: WorkState.DONE, madeCount: 2 }),
      ...workLines("third", "Put the cups on it", { state: WorkState.DONE, madeCount: 1 }),
      outcome("completed"),
    ],
    presented: [
      { ...made.table, workId: "first", relation: "new", costNanousd: 40_000_000n },
      { ...made.sage, workId: "second", relation: "edit", edited: made.table.path },
      { ...made.glaze, workId: "second", relation: "edit", edited: made.table.path },
      {
        ...made.cups,
        workId: "third",
        relation: "from",
        sources: [{ path: made.sage.path }, { path: made.glaze.path }],
        sourceCount: 2,
      },
    ],
  }),
  "task-history": (ids) => {
    // The chat's id comes first and the tasks' ids follow in the order of `tasks`. An id that
    // wasn't given becomes "".
    const [, taskId = ""] = ids;
    const title = "Stills for the shop";
    // The ids "steer" and "resume" come back in the result lines below, which is how the results
    // find these calls. In the log the resuming call comes first, since there the task has to go
    // on before it can be told more.
    const steer = messageTo("steer", taskId, "Leave room for words on the right.");
    const resume = messageTo("resume", taskId, "One more, from above.");
    // The task has run twice. Its first run ends in the chat with two stills, under the id
    // "first-run"; the person's next message opens the turn "more", in which the agent writes to
    // the task. The task itself is shown in its present run, with one step finished and one open.
    return {
      threads: chatWithTasks(ids, {
        asked: "Make three stills for the shop.",
        said: "I’ll have them drawn.",
        tasks: [{ title, presented: [made.table, made.cups], turn: running, lines: readingSteps(2, 1) }],
        lines: [
          ...endLines(
            taskId,
            title,
            { result: resultWith("Two stills.", [made.table, made.cups]), said: "The first two are there." },
            "first-run",
          ),
          person("One more, from above. And leave room for words.", { turn: "more" }),
          agent("It goes on with the third.", [resume], { turn: "more" }),
          result("resume", '{"status":"sent"}', { turn: "more" }),
          agent("I’ve told it about the words, too.", [steer], { turn: "more" }),
          result("steer", '{"status":"sent"}', { turn: "more" }),
          outcome("completed", { turn: "more" }),
        ],
      }),
    };
  },
  "task-verbs": (ids) => {
    // Two tasks, so two ids after the chat's: the first gets an answer, the second is stopped.
    const [, first = "", second = ""] = ids;
    // Takes over the step from messageTo but replaces the arguments as a whole, because an answer
    // also names the question it is for, here "q0". The spread has to come first, or the plain
    // message would win.
    const answer = {
      ...messageTo("answer", first, "Both."),
      arguments: JSON.stringify({ subagent_id: first, message: "Both.", answers: "q0" }),
    };
    // Stopping needs no message, so the arguments carry just the id of the task.
    const stop = { ...step("stop", StepKind.STOP_TASK), arguments: JSON.stringify({ subagent_id: second }) };
    return {
      threads: chatWithTasks(ids, {
        asked: "Get the film going.",
        said: "Two tasks have begun.",
        tasks: [
          { title: "Collect references", turn: running },
          { title: "Cut a rough edit", turn: { state: "terminal", outcome: "aborted" } },
        ],
        lines: [
          agent("The first one had a question that I could answer.", [answer], { turn: "more" }),
          result("answer", '{"status":"sent"}', { turn: "more" }),
          agent("The edit has to wait for the takes.", [stop], { turn: "more" }),
          result("stop", '{"status":"stopped"}', { turn: "more" }),
          outcome("completed", { turn: "more" }),
        ],
      }),
    };
  },
  "task-steps": (ids) => ({
    threads: chatWithTasks(ids, {
      asked: "What do the tasks say?",
      said: "I’ll look after them.",
      tasks: [{ title: "Collect references", turn: running }],
      lines: [
        agent("", [step("look", StepKind.LOOK), step("wait", StepKind.AWAIT_TASKS)], { turn: "look" }),
        result("look", "{}", { turn: "look" }),
        result("wait", "{}", { turn: "look" }),
        agent("It has found three films and reads on.", [], { turn: "look" }),
        outcome("completed", { turn: "look" }),
      ],
    }),
  }),
  "task-zm-runs": logOfTask({
    title: "Pieces for the launch",
    lines: [
      ...workLines("broken", "Draw the opening", { state: WorkState.FAILED, failedStep: "Opening still" }),
      ...workLines("whole", "Draw it once more", { state: WorkState.DONE, madeCount: 1 }),
      ...workLines("open", "Film the opening", { state: WorkState.RUNNING, fileCount: 3, madeCount: 1 }),
    ],
    presented: [
      { ...made.table, workId: "whole", costNanousd: 40_000_000n },
      { ...made.film, workId: "open", costNanousd: 1_200_000_000n },
    ],
    turn: running,
  }),
  "task-commands": (ids) => ({
    ...logOfTask({
      title: "Check the takes",
      lines: [
        agent(
          "I’ll go through the takes.",
          endedCommands.map(([id, description]) =>
            step(id, StepKind.COMMAND, { description, input: `takes ${id}` }),
          ),
        ),
        ...endedCommands.map(([id, , state, output]) => processResult(id, state, output)),
        agent("One is left.", [
          step("render", StepKind.RENDER, {
            description: "Rendering the preview",
            input: "render film --half",
          }),
        ]),
      ],
      turn: running,
      deltas: [{ kind: "tool", callId: "render", activity: "started" }],
    })(ids),
    outputs: { render: "rendered 36 of 96 frames\r" },
  }),
  "task-step-failures": logOfTask({
    title: "Everything that can go wrong",
    lines: [
      agent(
        "",
        failureCodes.map((code) =>
          step(code, StepKind.COMMAND, { description: `Try ${code}`, input: "ls takes" }),
        ),
      ),
      ...failureCodes.map((code) => result(code, JSON.stringify({ error: code }), { error: true })),
      agent("", [step("page", StepKind.WEB_PAGE, { subject: "glazes.example" })]),
      result("page", '{"message":"glazes.example didn’t answer within 10 seconds."}', { error: true }),
      outcome("completed"),
    ],
  }),
};

/** A task that is looked at on its own page. */
function logOfTask(task: TaskInit): MakeScene {
  // The title with a full stop doubles as what the person asked for. Since this gives back a
  // function, "task-commands" calls it at once with its ids and puts `outputs` beside the threads,
  // for the process that still runs.
  return (ids) => ({
    threads: chatWithTasks(ids, { asked: `${task.title}.`, said: "I’ll have it done.", tasks: [task] }),
  });
}

/**
 * The arguments are JSON text, as a model would send them, and `subagent_id` is what ties the call
 * to its task. The caller adds the result line under the same `id`.
 */
function messageTo(id: string, taskId: string, message: string) {
  return {
    ...step(id, StepKind.MESSAGE_TASK),
    arguments: JSON.stringify({ subagent_id: taskId, message }),
  };
}

/** A priced run: the call that began it, and how it stands. */
function workLines(id: string, title: string, work: Init<typeof WorkSchema>): readonly Line[] {
  // The fields of `work` come last and so replace the defaults. "open" passes a fileCount of 3 and
  // a madeCount of 1, which makes one file of three; "first" passes no fileCount and keeps 1. The
  // call and the work line share this one object, so they can't disagree, and a presented file
  // names the same id as its workId.
  const value = { id, title, spent: { nanousd: 40_000_000n }, fileCount: 1, ...work };
  return [
    agent("", [call(id, StepKind.UNSPECIFIED, { shown: { case: "work", value } })]),
    { body: { case: "work", value } },
  ];
}
