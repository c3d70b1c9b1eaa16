/*
 * Follows one task through the list of computers: while it is busy, its cloud computer is visible
 * to two people but usable only by the one who started it, and afterwards it is gone.
 */
import { expect, test } from "vitest";
import { ComputerKind, ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { sampleOrganizations, samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { openChat } from "../testing/chat.ts";
import { clientOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const running = testCloud();
const [{ id: organizationId }] = sampleOrganizations;
const [{ id: workspaceId }] = sampleWorkspaces;
const [maya, jonas] = samplePeople;

test("a task has a cloud computer of its person until it ends", async () => {
  const token = await signIn(running.origin, maya.email);
  const others = await signIn(running.origin, jonas.email);
  // Reduces the answer to what the test compares. The usage is read from the first class, which is
  // the smallest size.
  const listed = async (as: string) => {
    const list = await clientOf(ComputerService, running.origin, as).listComputers({ organizationId });
    return {
      computers: list.computers.map(({ kind, canExecute }) => ({ kind, canExecute })),
      inUse: list.classes[0]?.organizationUsage?.count,
    };
  };
  const chat = await openChat(running.origin, { token });
  await chat.send("Start a task that has to ask me something in a page");
  // The open question holds the task in the middle of its work, so both lists can be read before
  // it ends.
  await chat.until(() => chat.view().questions.length > 0);
  const kind = ComputerKind.REMOTE;
  expect(await listed(token)).toEqual({ computers: [{ kind, canExecute: true }], inUse: 1 });
  expect(await listed(others)).toEqual({ computers: [{ kind, canExecute: false }], inUse: 1 });

  const [question] = chat.view().questions;
  await chat.sessions.answerQuestion({ workspaceId, questionId: question!.id, answer: "Calm" });
  // Without this wait, the list could be read while the task is still finishing.
  await chat.answered();
  expect(await listed(token)).toEqual({ computers: [], inUse: 0 });
  chat.leave();
});
