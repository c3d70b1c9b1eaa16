/*
 * Builds scenes in which a task has ended: with files, without any, stopped, blocked, failed, or
 * ended twice. The small helpers turn a few words and files into a task and pass it to one
 * function that puts a chat around it. What the task made is told twice, as presented files and
 * inside the result that the chat receives, and the helpers fill both from the same list. The
 * scenes of a second run write the chat's lines themselves, because there the order of the two
 * endings matters.
 */
import type { JsonObject } from "@bufbuild/protobuf";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { agent, type Line, outcome, person, result } from "~/pages/threads/log/sample-log.ts";
import { chatWithTasks, endLines, type MakeScene, type TaskInit, turnIdOf } from "../scene.ts";
import { made, type MadeFile, resultWith } from "./made-files.ts";
import { readingSteps, step } from "./steps.ts";

/**
 * The result of a run in `again`, where the same summary stands for the first and the second
 * version.
 */
const draftOf = (files: readonly MadeFile[]) => resultWith("As far as it got.", files);

/** How a task ends: with what it made, or short of it. */
export const taskResults: Readonly<Record<string, MakeScene>> = {
  "done-images": done("Stills for the shop", [made.table, made.cups, made.glaze]),
  "done-video": done("First look", [made.film]),
  "done-model": done("Sage cup", [made.model]),
  "done-audio": done("Morning theme", [made.theme]),
  "done-files": done("Papers for the shoot", [made.treatment, made.shots, made.brief]),
  "done-no-files": done("Count the takes", []),
  "task-stopped": ends({
    title: "Stills for the shop",
    presented: [made.table],
    ended: { status: "aborted", result: {} },
  }),
  "task-blocked": short("blocked", "The brief names a colour that the shop doesn’t have any more."),
  "task-blocked-files": short("blocked", "Two of the three stills are there. For the third I need a photo.", [
    made.table,
    made.cups,
  ]),
  "task-failed": broken("model_failed"),
  "task-storage-full": broken("storage_full"),
  "task-failed-files": short("failed", "The last still came out wrong three times.", [made.table]),
  "task-no-computer": short("blocked", "", [], { code: "no_computer", runtimes: ["blender.app"] }),
  "task-needs-credit": short("blocked", "", [], { code: "gpu_funds" }),
  "task-out-of-credits": (ids) => ({
    plan: { id: "starter", creditsLeft: 0 },
    ...ends({
      title: "Stills for the shop",
      lines: [...readingSteps(2), failure("insufficient_funds")],
      turn: { outcome: "failed", failureCode: "insufficient_funds" },
      ended: { status: "failed", result: { failure_code: "insufficient_funds" } },
    })(ids),
  }),
  "task-no-computer-free": short("blocked", "", [], { code: "cloud_computer_limit", limit: 3 }),
  "task-no-gpu": short("blocked", "", [], { code: "no_gpu" }),
  "task-computer-unavailable": short("blocked", "", [], { code: "computer_unavailable" }),
  "task-computer-lost": short("blocked", "", [], { code: "computer_lost" }),
  "again-pictures": again(
    [made.table, made.cups],
    [{ ...made.cups, relation: "edit", edited: made.cups.path }],
  ),
  "again-video": again([made.film], [{ ...made.film, title: "Second look" }]),
  "again-motion": again([made.launch], [made.launch, made.shopLoop]),
  "again-after-stop": again([made.table], [made.table, made.cups], "aborted"),
};

/**
 * Puts one ended task below a chat. It gives back a function, so "task-out-of-credits" can call it
 * with the ids and set a plan without credits next to the threads.
 */
function ends(task: TaskInit): MakeScene {
  return (ids) => ({
    threads: chatWithTasks(ids, {
      asked: `${task.title}, please.`,
      said: "I’ll have it made.",
      tasks: [task],
    }),
  });
}

function done(title: string, files: readonly MadeFile[]): MakeScene {
  // With no files the summary itself has to be the result, so it tells the count instead of naming
  // a folder.
  const summary =
    files.length > 0 ? "Everything is in the film’s folder." : "There are 48 takes, 12 of them sharp.";
  return ends({ title, presented: files, ended: { result: resultWith(summary, files), said: summary } });
}

/** The task came to its end, though not to its goal. */
function short(
  status: "blocked" | "failed",
  summary: string,
  files: readonly MadeFile[] = [],
  reason?: JsonObject,
): MakeScene {
  // Without a reason the spread adds nothing, and the result has no `failure` key at all. With {
  // code: "gpu_funds" } it becomes { status: "blocked", failure: { code: "gpu_funds" } } next to
  // the summary and the files.
  const told = resultWith(summary, files, { status, ...(reason && { failure: reason }) });
  return ends({
    title: "Stills for the shop",
    presented: files,
    ended: { result: told, said: "That didn’t work out." },
  });
}

/** The run itself broke off. */
function broken(failureCode: string): MakeScene {
  // The same code goes to three places: the last line of the task's log, the task's turn, and the
  // result that the chat gets, where the key is written `failure_code`. Both reading steps have
  // their results, so the run breaks off between steps.
  return ends({
    title: "Stills for the shop",
    lines: [...readingSteps(2), failure(failureCode)],
    turn: { outcome: "failed", failureCode },
    ended: { status: "failed", result: { failure_code: failureCode } },
  });
}

/** A task that ended, was written to, and ended once more. */
function again(first: readonly MadeFile[], second: readonly MadeFile[], firstStatus = "done"): MakeScene {
  // Used for the task and for both of its endings, which have to name the same task.
  const title = "Pieces for the launch";
  return (ids) => {
    const [, taskId = ""] = ids;
    // The first run needs an id of its own, because turnIdOf(taskId) stands for the latest run.
    // For a turn id "t", the first run is "first-t".
    const turnId = `first-${turnIdOf(taskId)}`;
    // Files of the first run are copied with its turn id; those of the second carry none. The list
    // runs from old to new, and the version numbers below depend on that order.
    const presented: readonly MadeFile[] = [...first.map((file) => ({ ...file, turnId })), ...second];
    // A stopped first run has an empty result, though its files are still presented.
    const isStopped = firstStatus === "aborted";
    const said = isStopped ? "Stopped. Say when I should go on." : "Here is the first version.";
    const firstResult = isStopped ? {} : draftOf(first);
    const message = {
      ...step("again", StepKind.MESSAGE_TASK),
      arguments: JSON.stringify({ subagent_id: taskId, message: "Once more, a little warmer." }),
    };
    // Names the chat's turn in which the person asks for more. It isn't the id of the task's
    // second run.
    const turn = "second";
    // Motion pieces go to `presentedUis` and other files to `presented`, so no file shows up in
    // both. Pages without a turn id fall back to the latest run. The index counts through all the
    // pages kept, not per path: three motion pieces get v0, v1 and v2, even if two of them share a
    // path.
    return {
      threads: chatWithTasks(ids, {
        asked: "Make the pieces for the launch.",
        said: "I’ll have them made.",
        tasks: [
          {
            title,
            presented: presented.filter(({ path }) => !isMotionPiecePath(path)),
            // Each time such a page is presented, it is a version more.
            presentedUis: presented
              .filter(({ path }) => isMotionPiecePath(path))
              .map(({ path, title: name, turnId: run = turnIdOf(taskId) }, index) => ({
                path,
                title: name,
                turnId: run,
                revisionId: `v${index}`,
              })),
            turn: { state: "terminal", outcome: "completed" },
          },
        ],
        lines: [
          ...endLines(taskId, title, { status: firstStatus, result: firstResult, said }, turnId),
          person(isStopped ? "Go on, please." : "A little warmer, please.", { turn }),
          agent("I’ll pass that on.", [message], { turn }),
          result("again", '{"status":"sent"}', { turn }),
          outcome("completed", { turn }),
          ...endLines(taskId, title, { result: draftOf(second), said: "Here is the new version." }),
        ],
      }),
    };
  };
}

/**
 * The log line with which a run ends itself; it carries the code but no text.
 */
function failure(failureCode: string): Line {
  return { body: { case: "turnOutcome", value: { outcome: "failed", failureCode } } };
}
