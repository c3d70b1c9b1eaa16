/*
 * Builds scenes whose tasks haven't ended: running, queued, waiting, or about to stop. A few tasks
 * are kept as constants so that the scenes with one task and those with several show the same
 * ones. What a task is doing comes from its turn together with its log, where a call without a
 * result reads as a step still going on.
 */
import { ComputerKind } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, result } from "~/pages/threads/log/sample-log.ts";
import { chatWithTasks, type MakeScene, secondsAgo, type TaskInit } from "../scene.ts";
import { made } from "./made-files.ts";
import { readingSteps, step } from "./steps.ts";

/**
 * Spread into other turns that add progress, a computer or a page being built, so those stay
 * "running" too.
 */
const running = { state: "running", outcome: "" } as const;

/**
 * The first reading step is finished and the second is open. Scenes that spread this task and give
 * their own `turn` replace the whole turn, which is why they spread `running` again.
 */
const stills: TaskInit = { title: "Stills for the shop", lines: readingSteps(2, 1), turn: running };
const references: TaskInit = {
  title: "Collect references",
  lines: [agent("", [step("web", StepKind.WEB_SEARCH, { subject: "quiet product films" })])],
  turn: running,
};
/**
 * Has no lines, so its phase is the one sign of what it does.
 */
const line: TaskInit = {
  title: "Write the opening line",
  turn: { ...running, progress: { phase: "writing" } },
};
const edit: TaskInit = {
  title: "Cut a rough edit",
  lines: [agent("", [step("cut", StepKind.VIDEO, { description: "Finding the best ten takes" })])],
  turn: running,
};
/**
 * Hasn't begun, hence no lines and no progress.
 */
const shots: TaskInit = { title: "Shot list", turn: { state: "queued", outcome: "" } };
/**
 * Waits for capacity before its first line; "task-waiting-computer" has a finished step and waits
 * for a computer instead.
 */
const music: TaskInit = {
  title: "Music for the film",
  turn: { state: "waiting", waitingOn: "capacity", outcome: "" },
};

/** Tasks that go on. */
export const tasksAtWork: Readonly<Record<string, MakeScene>> = {
  "tasks-several": working(stills, references, line, edit, shots, music),
  "tasks-working": working(stills, references, line, edit),
  "task-working": working(stills),
  "task-progress": working({
    ...stills,
    turn: { ...running, progress: { phase: "drawing 2 of 3" }, presented: [made.table] },
  }),
  "task-motion-render": (ids) => ({
    ...working({
      title: "Film preview",
      lines: [
        agent("", [
          step("render", StepKind.RENDER, {
            description: "Rendering the preview",
            input: "render film --half",
          }),
        ]),
      ],
      turn: { ...running, computer: { name: "Cloud computer", kind: ComputerKind.REMOTE } },
      deltas: [{ kind: "tool", callId: "render", activity: "started" }],
    })(ids),
    outputs: { render: "rendered 36 of 96 frames\r" },
  }),
  "task-building-page": working({
    title: "Price list",
    lines: [agent("", [step("page", StepKind.PAGE)])],
    turn: { ...running, building: "lists/price-list.html", buildingTitle: "Price list" },
  }),
  "task-checking": working({
    title: "Stills for the shop",
    lines: [agent("", [step("look", StepKind.IMAGE, { note: "the light on the rim" })])],
    turn: running,
    deltas: [{ kind: "tool", callId: "look", activity: "started" }],
  }),
  "task-queued": working(shots),
  "task-waiting-computer": working({
    title: "Film preview",
    lines: [agent("", [step("apps", StepKind.APPLICATIONS)]), result("apps", "{}")],
    turn: { state: "waiting", waitingOn: "computer", outcome: "", createdAt: secondsAgo(300) },
  }),
  "task-stopping": working({ ...stills, turn: { ...running, aborting: true } }),
};

/**
 * Takes the tasks one by one, in the order in which they are to appear. The agent speaks of
 * splitting the work from two tasks on.
 */
function working(...tasks: readonly TaskInit[]): MakeScene {
  return (ids) => ({
    threads: chatWithTasks(ids, {
      asked: "Let’s get the spring film going.",
      said:
        tasks.length > 1 ? "I’ll split this up, so that nobody waits for anybody." : "I’ll have that done.",
      tasks,
    }),
  });
}
