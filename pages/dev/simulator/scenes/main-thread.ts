/*
 * Builds the states of the main chat, each as a function from session ids to a scene: nothing
 * written yet, a reply on its way, messages in the queue, failures, and answers to what was
 * offered. Log lines are put together first and handed to chatThread, which places them in the
 * current turn unless a line names another. A thread with lines and no open asks counts as
 * completed by default, so the running states have to set the state and empty the outcome
 * themselves. A failing state gives its outcome and code twice, in the log and on the turn, and
 * the two must agree.
 */
import { ApprovalCardKind, StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, type Line, outcome, person, result } from "~/pages/threads/log/sample-log.ts";
import { approvals } from "../approvals.ts";
import { questions } from "../questions.ts";
import { chatThread, chatWithTasks, type MakeScene, type Scene, type ThreadInit } from "../scene.ts";
import { readingSteps } from "./steps.ts";

/**
 * Markdown with a numbered list and bold text, so the states that begin with the earlier exchange
 * also show a formatted reply. Other texts lean on it: the streamed reply speaks of leaving out
 * the empty table, which is the first shot here.
 */
const plan = `Eight shots fit into thirty seconds if each of them has one thing to see:

1. The empty table
2. A hand puts down the first cup
3. Steam, close
4. Water being poured

**Film between seven and nine.** The light comes in low, and the glaze shows its depth.`;

/**
 * Names a turn of its own on every line, which wins over the thread's current turn. Without it
 * these lines would fall into the same turn as what is asked next, and a failure there would take
 * in this completed reply as well.
 */
const earlier: readonly Line[] = [
  person("What should the spring film for Kiln & Co show?", { turn: "earlier" }),
  agent(plan, [], { turn: "earlier" }),
  outcome("completed", { turn: "earlier" }),
];
/**
 * Names no turn and so opens the current one. It only makes sense after the earlier exchange,
 * since "it" is the film planned there.
 */
const asked = person("Make it a little shorter, please.");

/**
 * Used by the state where the space was created and the one where it was turned down. The result
 * in each carries the same id, "space", so the id has to change in all three places or in none.
 */
const spaceCall = call("space", StepKind.SUGGEST_SPACE, { shown: { case: "space", value: true } });

/** A kind that this build has no words for, so that the service brings them. */
// oxlint-disable-next-line typescript/no-unsafe-enum-assignment -- newer services send more than the schema knows
const unknownKind = 999 as StepKind;

/** The chat itself: empty, at work, and each way in which a reply fails. */
export const mainThread: Readonly<Record<string, MakeScene>> = {
  "main-empty": chat({}),
  "main-idle": chat({ lines: earlier }),
  "main-suggested-replies": chat({
    lines: [
      ...earlier,
      person("What next?"),
      agent("There are three good ways on from here.", [
        call("offer", StepKind.UNSPECIFIED, {
          name: "suggest_replies",
          shown: {
            case: "replies",
            value: {
              replies: [
                { label: "Write the shot list", detail: "Eight shots, ready to print" },
                { label: "Draw the opening", detail: "Three stills to choose from" },
                { label: "Find the music", detail: "Slow and warm, without words" },
              ],
            },
          },
        }),
      ]),
      result("offer", '{"status":"offered"}'),
      outcome("completed"),
    ],
  }),
  "main-thinking": chat({ lines: [...earlier, asked], turn: { state: "running", outcome: "" } }),
  "main-streaming": chat({
    lines: [...earlier, asked],
    turn: { state: "running", outcome: "" },
    deltas: [
      {
        kind: "text",
        messageId: "reply",
        attempt: "1",
        seq: 1n,
        text: "Six shots, then, and twenty seconds. I’d leave out the empty table: the first cup can tell that the",
      },
    ],
  }),
  "main-queued": chat({
    lines: [...earlier, asked, ...readingSteps(2, 1)],
    turn: { state: "running", outcome: "" },
    submissions: [
      { id: "first", requestId: "first", text: "And leave room for one shot with steam.", queued: true },
      { id: "second", requestId: "second", text: "Jonas has the tripod, by the way.", queued: true },
    ],
  }),
  "main-failed-funds": failed("insufficient_funds", { plan: { id: "starter", creditsLeft: 0 } }),
  "main-refused-funds": refused({ plan: { id: "starter", creditsLeft: 0 } }),
  "main-refused-funds-member": refused({ plan: { id: "free", creditsLeft: 0 }, isMember: true }),
  "task-paused-credit-member": (ids) => ({
    isMember: true,
    plan: { id: "free", creditsLeft: 0 },
    threads: chatWithTasks(ids, {
      asked: "Make three stills for the shop.",
      said: "I’ll have them drawn.",
      tasks: [{ title: "Stills for the shop", approvals: [approvals.credit] }],
    }),
  }),
  "main-failed-plan": failed("plan_required", { plan: { id: "free", creditsLeft: 1_400 } }),
  "main-failed-model": failed("model_unavailable"),
  "main-failed-model-error": failed("model_failed"),
  "main-failed-context": failed("model_context_limit"),
  "main-failed-interrupted": failed("run_abandoned"),
  "main-answered-question": chat({
    lines: [
      person("Show me some directions for the film."),
      agent("It’s easier to show you.", [
        call("call-answered", StepKind.UNSPECIFIED, {
          name: "ask",
          shown: { case: "question", value: true },
          arguments: JSON.stringify({
            question: questions.sketches.text,
            options: questions.sketches.options.map((label, index) => ({
              label,
              sketch: questions.sketches.optionSketches[index],
            })),
          }),
        }),
      ]),
      result("call-answered", '{"answer":"Filmstrip"}'),
      agent("Four moments in a row, then. I’ll begin with the hands."),
      outcome("completed"),
    ],
  }),
  "main-step-failed": (ids) => ({
    hasOpenSteps: true,
    threads: [
      chatThread(ids[0]!, {
        lines: [
          person("What does the potter write about the new glaze?"),
          agent("Let me read the page.", [
            call("page", StepKind.WEB_PAGE, { step: { kind: StepKind.WEB_PAGE, subject: "kiln.example" } }),
          ]),
          result("page", '{"message":"kiln.example didn’t answer within 10 seconds."}', { error: true }),
          { body: { case: "turnOutcome", value: { outcome: "failed", failureCode: "model_failed" } } },
        ],
        turn: { outcome: "failed", failureCode: "model_failed" },
      }),
    ],
  }),
  "unknown-step-work": chat({
    lines: [
      person("Try the new thing."),
      agent("I’ll give it a turn.", [
        call("known", StepKind.SEARCH),
        call("unknown", unknownKind, {
          step: { kind: unknownKind, doing: "Glazing the cups", done: "Glazed the cups" },
        }),
      ]),
      result("known", "{}"),
    ],
    turn: { state: "running", outcome: "" },
    deltas: [{ kind: "tool", callId: "unknown", activity: "started" }],
  }),
  "main-offline": (ids) => ({ isOffline: true, threads: [chatThread(ids[0]!, { lines: earlier })] }),
  "space-created": chat({
    lines: [
      person("The spring film is getting big."),
      agent("Then it deserves a place of its own.", [spaceCall]),
      result("space", '{"status":"created","space_id":"space-0","space":"Kiln & Co"}'),
      outcome("completed"),
    ],
  }),
  "space-not-now": (ids) => ({
    threads: [
      chatThread(ids[0]!, {
        lines: [
          person("The spring film is getting big."),
          agent("Then it deserves a place of its own.", [spaceCall]),
          result("space", '{"error":"denied","message":"The person denied this."}', { error: true }),
          agent("We’ll keep it here, then. Shall I go on with the shot list?"),
          outcome("completed"),
        ],
        closedApprovals: [
          {
            state: "denied",
            card: {
              kind: ApprovalCardKind.SPACE,
              name: "Kiln & Co",
              detail: "Its own chat, files and people.",
            },
          },
        ],
      }),
    ],
  }),
  "upload-storage-full": (ids) => ({
    isStorageFull: true,
    threads: [chatThread(ids[0]!, { lines: earlier })],
  }),
};

/**
 * For states that need nothing but a thread. Those that also set something on the scene, such as
 * isOffline or isStorageFull, or that have tasks, write the scene out themselves. An empty init
 * leaves the log without lines, and the thread builder then gives the session no turn, which is
 * what the empty chat shows.
 */
function chat(init: ThreadInit): MakeScene {
  return ([id = ""]) => ({ threads: [chatThread(id, init)] });
}

/** A reply that began and broke off. */
function failed(failureCode: string, more: Partial<Scene> = {}): MakeScene {
  // The one line of reply stands between the question and the failure. The scene's extras are
  // optional, as a failure of the model needs no plan, while one about funds or the plan brings
  // the plan that explains it.
  return withFailure([agent("I’ll start with the order of the shots.")], failureCode, more);
}

/** A reply that never began, since there are no credits. */
function refused(more: Partial<Scene>): MakeScene {
  // With no reply, the failure follows the person's message directly. The code is the same as in
  // the state where funds run out midway, so the reply's line is all that tells the two logs
  // apart.
  return withFailure([], "insufficient_funds", more);
}

/**
 * The extras are spread before the threads, so they can add a plan or a role but not replace the
 * chat.
 */
function withFailure(reply: readonly Line[], failureCode: string, more: Partial<Scene>): MakeScene {
  // The same code goes into this closing line and into the turn below. On the turn it is merged
  // over the defaults, so the outcome changes from completed to failed while the terminal state
  // and the finishing time stay.
  const end: Line = { body: { case: "turnOutcome", value: { outcome: "failed", failureCode } } };
  // Lines lie twenty seconds apart and are counted back from the simulated now. A reply that broke
  // off has 3 + 1 + 1 + 1 = 6 lines and starts 120 seconds ago; one that never began has five and
  // starts 100 seconds ago.
  return ([id = ""]) => ({
    ...more,
    threads: [
      chatThread(id, {
        lines: [...earlier, asked, ...reply, end],
        turn: { outcome: "failed", failureCode },
      }),
    ],
  });
}
