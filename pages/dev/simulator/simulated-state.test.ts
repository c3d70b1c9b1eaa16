/*
 * Holds the catalogue of states against the scenes that play them, then plays one scene through a
 * real client. The first test builds a scene for every listed state, so a state that nothing plays
 * throws there. The second watches a session over the simulated transport and answers its question
 * between two views.
 */
import { createClient } from "@connectrpc/connect";
import { expect, test, vi } from "vitest";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { simulatedService } from "./simulated-service.ts";
import { sceneOf } from "./simulated-state.ts";
import { listUiStates } from "./ui-states.ts";

vi.stubGlobal("location", { href: "http://localhost/" });

test("every catalogued state plays, and opens at the page of a task that it has", () => {
  const states = listUiStates();
  expect(states).not.toEqual([]);
  expect(new Set(states.map(({ id }) => id)).size).toBe(states.length);
  // A state is astray when two of its threads share a session id, or when the session in its path
  // is missing or has a depth of 1 or less.
  const astray = states.filter(({ id, open = "/" }) => {
    const opened = /^\/sessions\/(.+)$/.exec(open)?.[1];
    const sessions = sceneOf(id).threads.map(({ session }) => session);
    const task = sessions.find((one) => one.id === opened);
    // The page of a task that the chat started leads to the chat.
    return (
      new Set(sessions.map((one) => one.id)).size < sessions.length || (opened && !((task?.depth ?? 0) > 1))
    );
  });
  expect(astray).toEqual([]);
});

test("a chat shows what its task asks, and takes the answer", async () => {
  const scene = sceneOf("task-question");
  const client = createClient(SessionService, simulatedService(scene));
  const leaving = new AbortController();
  const views: string[] = [];
  const sessionId = scene.threads[0]!.session.id;
  for await (const { body } of client.watchSession({ sessionId }, { signal: leaving.signal })) {
    if (body.case !== "view") continue;
    const { questions, closedQuestions } = body.value;
    views.push(`${questions.length} open, ${closedQuestions.map(({ answer }) => answer).join()}`);
    // Leaves before answering again: the second view has no open question, so `questions[0]` would
    // be undefined.
    if (views.length === 2) break;
    await client.answerQuestion({ questionId: questions[0]!.id, answer: "Both" });
  }
  leaving.abort();
  expect(views).toEqual(["1 open, ", "0 open, Both"]);
});
