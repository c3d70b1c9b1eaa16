/*
 * Builds the scenes in which more than one ask is on screen, and one in which the asks are over.
 * The open asks hang on tasks below a chat, with questions and approvals mixed. The closed ones
 * hang on the chat itself, one for each outcome listed, and the log ends as completed. The last
 * scene fills titles, briefs, options, commands and hosts with very long text, to strain the
 * layout.
 */
import { ApprovalCardKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, outcome, person } from "~/pages/threads/log/sample-log.ts";
import { approvals } from "../approvals.ts";
import { questions } from "../questions.ts";
import { chatThread, chatWithTasks, type MakeScene, type TaskInit } from "../scene.ts";

/**
 * Serves as title, option and detail, and is repeated for the brief and the context, so a change
 * here alters the length of all of them.
 */
const words =
  "A task of its own kind, with a name that takes more room than a row of the list can give to it";

/**
 * Questions and approvals take turns. "tasks-asking" cuts off the first two and counts on getting
 * one of either kind, so keep the order when adding tasks.
 */
const tasks: readonly TaskInit[] = [
  { title: "First version", questions: [questions.options] },
  { title: "Film preview", approvals: [approvals.renderer] },
  { title: "Formats", questions: [questions.multiple] },
  { title: "Shot list", approvals: [approvals.connect] },
  { title: "Music for the film", questions: [questions.paid] },
  { title: "Stills for the shop", approvals: [approvals.library] },
];

/** Several tasks ask at once, asks that are over, and the longest texts of all. */
export const severalAsks: Readonly<Record<string, MakeScene>> = {
  "tasks-asking": asking(tasks.slice(0, 2)),
  "asks-several": asking(tasks),
  "task-asks-closed": ([id = ""]) => ({
    threads: [
      chatThread(id, {
        lines: [
          person("Get the spring film ready for Monday."),
          agent("That’s everything I had to ask."),
          outcome("completed"),
        ],
        closedQuestions: [
          { text: questions.options.text, state: "answered", answer: "Both" },
          { text: questions.multiple.text, state: "skipped" },
          { text: questions.text.text, state: "answered_by_agent", answer: "That they work by hand" },
        ],
        closedApprovals: ["approved", "denied", "expired", "withdrawn"].map((state) => ({
          state,
          card: { kind: ApprovalCardKind.COMMAND, command: "ls takes", detail: "Counts the takes" },
        })),
      }),
    ],
  }),
  "long-text": asking([
    {
      title: words,
      brief: `${words}. `.repeat(6),
      questions: [
        {
          text: `${words}. Which one is it?`,
          context: `${words}. `.repeat(8),
          options: [words, `Donaudampfschifffahrtsgesellschaftskapitänsmütze${"n".repeat(60)}`, "Short"],
          optionDetails: [`${words}, `.repeat(3), words, ""],
        },
      ],
    },
    {
      title: `https://films.example/${"reference-".repeat(12)}`,
      approvals: [
        {
          card: {
            kind: ApprovalCardKind.COMMAND,
            command: `python ${"very_long_name_of_a_script_".repeat(8)}.py --all`,
            hosts: Array.from({ length: 12 }, (_, index) => `a-long-name-of-a-host-${index}.films.example`),
          },
        },
      ],
    },
  ]),
};

/**
 * Hands the ids on as they came; the chat's words are the same however many tasks there are.
 */
function asking(some: readonly TaskInit[]): MakeScene {
  return (ids) => ({
    threads: chatWithTasks(ids, {
      asked: "Get the spring film ready for Monday.",
      said: "I’ll have it done piece by piece.",
      tasks: some,
    }),
  });
}
