import { create, type JsonObject, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  type ApprovalSchema,
  type ClosedAskSchema,
  type Delta,
  DeltaSchema,
  type Entry,
  type PresentedFileSchema,
  type PresentedUiSchema,
  type QuestionSchema,
  type Session,
  SessionSchema,
  StepKind,
  type SubmissionSchema,
  type TurnSchema,
  type View,
  ViewSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, type Line, logOf, outcome, person, result } from "~/pages/threads/log/sample-log.ts";
import { simulatedNowMs } from "./ui-states.ts";

export type Init<Schema extends Parameters<typeof create>[0]> = Omit<MessageInitShape<Schema>, "$typeName">;

/** A chat or a task, as a state shows it. */
export interface SceneThread {
  readonly session: Session;
  readonly entries: readonly Entry[];
  /** Without what its tasks ask. */
  readonly view: View;
  /** What is being written, and which steps run. */
  readonly deltas: readonly Delta[];
}

/** What a page plays in one state. */
export interface Scene {
  /** The main chat first, then its tasks. */
  readonly threads: readonly SceneThread[];
  /** The person is no admin of the organization. */
  readonly isMember?: boolean;
  readonly plan?: ScenePlan;
  /** The connection breaks once the chat is read. */
  readonly isOffline?: boolean;
  /** What processes that still run have written, by their id. */
  readonly outputs?: Readonly<Record<string, string>>;
  /** The person has unfolded the steps of the first reply. */
  readonly hasOpenSteps?: boolean;
  /** Nothing can be uploaded any more. */
  readonly isStorageFull?: boolean;
}

/** Makes a scene for a chat and tasks of the given ids, the chat's first. */
export type MakeScene = (ids: readonly string[]) => Scene;

/** How the organization pays, and what is left. Credits are counted as people see them. */
export interface ScenePlan {
  readonly id: string;
  readonly creditsLeft: number;
  /** Bought besides the plan's. */
  readonly extraCredits?: number;
  readonly pendingPlan?: string;
  readonly nextPlan?: string;
  readonly isAppStore?: boolean;
  /** Who asked for credits. */
  readonly asks?: readonly string[];
}

export interface ThreadInit {
  readonly lines?: readonly Line[];
  /** Completed when nothing else is said. */
  readonly turn?: Init<typeof TurnSchema>;
  readonly questions?: readonly Init<typeof QuestionSchema>[];
  readonly approvals?: readonly Init<typeof ApprovalSchema>[];
  readonly closedQuestions?: readonly Init<typeof ClosedAskSchema>[];
  readonly closedApprovals?: readonly Init<typeof ClosedAskSchema>[];
  readonly submissions?: readonly Init<typeof SubmissionSchema>[];
  readonly presented?: readonly Init<typeof PresentedFileSchema>[];
  readonly presentedUis?: readonly Init<typeof PresentedUiSchema>[];
  readonly deltas?: readonly Init<typeof DeltaSchema>[];
}

export interface TaskInit extends ThreadInit {
  readonly title: string;
  /** What the chat wrote into it. */
  readonly brief?: string;
  readonly ended?: TaskEnd;
}

interface TaskEnd {
  readonly result: JsonObject;
  /** "done" when nothing else is said. */
  readonly status?: string;
  /** What the chat says about it. */
  readonly said?: string;
}

/** Between two lines of a log. */
const lineSeconds = 20;
const nowSeconds = simulatedNowMs / 1000;

export const simulatedNow = timestampFromMs(simulatedNowMs);

export function secondsAgo(seconds: number) {
  return timestampFromMs(simulatedNowMs - seconds * 1000);
}

/** The id of a thread's current turn. */
export function turnIdOf(sessionId: string): string {
  return `turn-${sessionId}`;
}

/** The main chat. */
export function chatThread(id: string, init: ThreadInit): SceneThread {
  return thread({ id, main: true }, init);
}

/** A chat that started tasks, and the tasks. The first of the ids is the chat's. */
export function chatWithTasks(
  ids: readonly string[],
  {
    asked,
    said,
    tasks,
    ...chat
  }: ThreadInit & {
    readonly asked: string;
    readonly said: string;
    readonly tasks: readonly TaskInit[];
  },
): readonly SceneThread[] {
  const [chatId = "", ...taskIds] = ids;
  const started = tasks.map(({ title }, index) =>
    call(`start-${index}`, StepKind.START_TASK, {
      name: "start_task",
      step: { kind: StepKind.START_TASK, subject: title },
    }),
  );
  const results = tasks.map((_, index) =>
    result(`start-${index}`, JSON.stringify({ subagent_id: taskIds[index] })),
  );
  const ends = tasks.flatMap(({ title, ended }, index) =>
    ended ? endLines(taskIds[index]!, title, ended) : [],
  );
  const lines = [
    person(asked),
    agent(said, started),
    ...results,
    outcome("completed"),
    ...ends,
    ...(chat.lines ?? []),
  ];
  return [
    chatThread(chatId, { ...chat, lines }),
    ...tasks.map((task, index) => taskThread(taskIds[index]!, chatId, task)),
  ];
}

/** What a chat's log tells of a task that ended. */
export function endLines(
  taskId: string,
  title: string,
  { result: told, status = "done", said }: TaskEnd,
  turnId = turnIdOf(taskId),
): readonly Line[] {
  const turn = `after-${turnId}`;
  const value = {
    subagentId: taskId,
    kind: "finished",
    title,
    turnId,
    status,
    result: JSON.stringify(told),
  };
  return [
    { turn, body: { case: "subagentUpdate", value } },
    ...(said ? [agent(said, [], { turn }), outcome("completed", { turn })] : []),
  ];
}

function taskThread(
  id: string,
  chatId: string,
  { title, brief = title, ended, ...init }: TaskInit,
): SceneThread {
  const told: Line = {
    body: { case: "message", value: { messageId: "brief", role: "parent", text: brief } },
  };
  const over = ended && { state: "terminal", outcome: outcomes[ended.status ?? "done"] ?? "completed" };
  return thread(
    { id, title, parentSessionId: chatId, depth: 1 },
    { ...init, lines: [told, ...(init.lines ?? [])], turn: { ...over, ...init.turn } },
  );
}

const outcomes: Readonly<Record<string, string>> = { failed: "failed", aborted: "aborted" };

function thread(
  session: Init<typeof SessionSchema> & { readonly id: string },
  init: ThreadInit,
): SceneThread {
  const { id: sessionId } = session;
  const { lines = [], questions = [], approvals = [], deltas = [] } = init;
  const turnId = turnIdOf(sessionId);
  const startedAt = nowSeconds - lines.length * lineSeconds;
  const isAsking = questions.length + approvals.length > 0;
  const waiting = {
    state: "waiting",
    waitingOn: questions.length > 0 ? "answer" : "approval",
  };
  const turn = {
    id: turnId,
    state: "terminal",
    outcome: "completed",
    createdAt: timestampFromMs(startedAt * 1000),
    finishedAt: simulatedNow,
    ...(isAsking && { ...waiting, outcome: "", finishedAt: undefined }),
    ...init.turn,
  };
  // Long enough ago to be read in peace: what has just come moves.
  const own = { sessionId, createdAt: secondsAgo(90) };
  const over = { sessionId, createdAt: simulatedNow };
  const presented = (init.presented ?? []).map((file) => ({ turnId, ...file }));
  const view = create(ViewSchema, {
    session: {
      createdAt: timestampFromMs(startedAt * 1000),
      needsAttention: isAsking,
      ...session,
      ...(lines.length > 0 && {
        turn: { ...turn, presented: presented.filter((file) => file.turnId === turnId) },
      }),
    },
    questions: questions.map((one, index) => ({ id: `q${index}`, ...one, ...own })),
    approvals: approvals.map((one, index) => ({ id: `a${index}`, ...one, ...own })),
    closedQuestions: (init.closedQuestions ?? []).map((one, index) => ({
      id: `closed-q${index}`,
      ...over,
      ...one,
    })),
    closedApprovals: (init.closedApprovals ?? []).map((one, index) => ({
      id: `closed-a${index}`,
      ...over,
      ...one,
    })),
    submissions: [...(init.submissions ?? [])],
    presented,
    presentedUis: (init.presentedUis ?? []).map((one) => ({
      sessionId,
      turnId,
      presentedAt: simulatedNow,
      ...one,
    })),
  });
  return {
    session: view.session!,
    view,
    entries: logOf(
      ...lines.map((line, index) => ({ turn: turnId, at: startedAt + index * lineSeconds, ...line })),
    ),
    deltas: deltas.map((delta) => create(DeltaSchema, { turnId, ...delta })),
  };
}
