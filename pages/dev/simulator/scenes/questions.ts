/*
 * Turns each question into a function that takes the ids later and returns a scene with that
 * question open. The question hangs either on the chat itself, next to the agent's call that shows
 * it, or on the one task below the chat. The questions are fixed when the module loads, so one
 * entry can be built again for other ids.
 */
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, person } from "~/pages/threads/log/sample-log.ts";
import { questions as cards } from "../questions.ts";
import { chatThread, chatWithTasks, type MakeScene, type TaskInit, type ThreadInit } from "../scene.ts";
import { made } from "./made-files.ts";

/**
 * One item of the optional list on ThreadInit; NonNullable takes away undefined, which could not
 * be indexed.
 */
type Question = NonNullable<ThreadInit["questions"]>[number];

const longContext = `There are two ways to light a film like this, and they pull in different directions.

**Daylight** is soft and honest. It also moves: between the first and the last shot of a morning the shadows wander across the whole table, and cuts between them show.

**A lamp behind a cloth** stays where it is. It costs a little of the warmth, and the potter would have to clear the room for a day.`;

/** The agent asks the person. */
export const questions: Readonly<Record<string, MakeScene>> = {
  "task-question": taskAsks(cards.options),
  "question-main": chatAsks(cards.options),
  "question-several": chatAsks(cards.multiple),
  "question-pictures": chatAsks({
    ...cards.images,
    optionImages: [made.table, made.cups, made.glaze].map(({ path }) => path),
  }),
  "question-sketches": chatAsks(cards.sketches),
  "question-open": chatAsks(cards.text),
  "task-question-priced": taskAsks(cards.paid),
  "task-question-screen": taskAsks(cards.page, {
    presentedUis: [{ path: cards.page.ui, title: "Colourway", revisionId: cards.page.uiRevisionId }],
  }),
  "question-long": chatAsks({
    text: "Which light should the whole film be in, given that the potter can only free the room for one of the two mornings that we talked about?",
    context: longContext,
    options: [
      "Daylight from the window on the left, with everything filmed before nine",
      "A lamp behind a cloth, which stays the same all day and needs the room to be cleared",
      "Begin in daylight and go on with the lamp, as long as nobody can tell where one ends",
    ],
    optionDetails: [
      "Eight shots in two hours, so nothing may go wrong",
      "As many tries as we like",
      "More work when the colours are matched",
    ],
  }),
};

/**
 * Uses just the first id, or "" when the list is empty. The call in the log takes the question's
 * own callId, so that both point at the same call; a question without one gets the call id "ask".
 */
function chatAsks(question: Question): MakeScene {
  return ([id = ""]) => ({
    threads: [
      chatThread(id, {
        lines: [
          person("Let’s plan the spring film."),
          agent("Gladly. One thing first.", [
            call(question.callId ?? "ask", StepKind.UNSPECIFIED, {
              shown: { case: "question", value: true },
            }),
          ]),
        ],
        questions: [question],
      }),
    ],
  });
}

/**
 * Because `more` is spread before `questions`, it can replace the title or add pages to the task,
 * but it can't displace the question.
 */
function taskAsks(question: Question, more: Partial<TaskInit> = {}): MakeScene {
  return (ids) => ({
    threads: chatWithTasks(ids, {
      asked: "Let’s plan the spring film.",
      said: "I’ll have a first version made.",
      tasks: [{ title: "First version", ...more, questions: [question] }],
    }),
  });
}
