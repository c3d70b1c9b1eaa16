/*
 * Turns the id of a state into a scene, and the scene into a transport that answers for it.
 * playState builds the scene with sceneOf, makes the calls that its flags ask for and hands it to
 * simulatedService. sceneOf gives the state's maker its session ids, then adjusts the thread whose
 * page the catalogue opens, which it finds by comparing ids.
 */
import type { Transport } from "@connectrpc/connect";
import { attachAFile } from "./attach-a-file.ts";
import { openSteps } from "./open-steps.ts";
import type { MakeScene, Scene, SceneThread } from "./scene.ts";
import { approvals } from "./scenes/approvals.ts";
import { billing } from "./scenes/billing.ts";
import { mainThread } from "./scenes/main-thread.ts";
import { questions } from "./scenes/questions.ts";
import { severalAsks } from "./scenes/several-asks.ts";
import { taskLogs } from "./scenes/task-logs.ts";
import { taskResults } from "./scenes/task-results.ts";
import { tasksAtWork } from "./scenes/tasks-at-work.ts";
import { simulatedService } from "./simulated-service.ts";
import { stateSessionIds } from "./state-session-ids.ts";
import { listUiStates } from "./ui-states.ts";

/**
 * Where two of these records share a state's id, the later one wins without an error.
 */
const scenes: Readonly<Record<string, MakeScene>> = {
  ...mainThread,
  ...tasksAtWork,
  ...taskLogs,
  ...questions,
  ...approvals,
  ...severalAsks,
  ...taskResults,
  ...billing,
};

/** Gives what answers a page in that state. */
export function playState(state: string): Transport {
  const scene = sceneOf(state);
  if (scene.isStorageFull) attachAFile();
  if (scene.hasOpenSteps) openSteps();
  return simulatedService(scene);
}

export function sceneOf(state: string): Scene {
  const make = scenes[state];
  if (!make) throw new Error(`Nothing plays the state ${state}.`);
  const scene = make(sessionIdsOf(state));
  const opened = openedSession(state);
  return {
    ...scene,
    threads: scene.threads.map((thread) => (thread.session.id === opened ? withPage(thread) : thread)),
  };
}

/** What the chat itself started unfolds there; only what a task starts has a page of its own. */
function withPage(thread: SceneThread): SceneThread {
  // The session stands in the thread and in its view, so both get the same copy; the maker's own
  // records stay unchanged.
  const session = { ...thread.session, depth: 2 };
  return { ...thread, session, view: { ...thread.view, session } };
}

/** The task whose page shows the state, if one does. */
function openedSession(state: string): string | undefined {
  const path = listUiStates().find(({ id }) => id === state)?.open ?? "";
  return /^\/sessions\/(.+)$/.exec(path)?.[1];
}

const spareIds = Array.from({ length: 8 }, (_, index) => `5e551040-0000-4000-8000-00000000000${index}`);

function sessionIdsOf(state: string): readonly string[] {
  // Without an entry or a session path, a state gets the spare ids 0 and 1, then 2 to 7. With a
  // session path, the second id is the one in the path, so that the opened page finds its thread.
  const [chat = spareIds[0]!, task = openedSession(state) ?? spareIds[1]!] = stateSessionIds[state] ?? [];
  return [chat, task, ...spareIds.slice(2)];
}
