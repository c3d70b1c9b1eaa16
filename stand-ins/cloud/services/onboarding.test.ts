/*
 * Plays a newcomer's whole setup against a running test cloud, from signing in to the bot's first
 * message. The steps build on each other: the workspace comes first, then the interview answer by
 * answer, then completion, whose effects are read from the session and from the chat's log.
 */
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { OnboardingStepKind, UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { clientOf, failureOf, nextOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const running = testCloud();
const { INVITE, TEXT, CHOICE, CHOICES } = OnboardingStepKind;

test("a newcomer is asked what the app can show, keeps their place, and is known afterwards", async () => {
  const token = await signIn(running.origin, "noor@example.com");
  const users = clientOf(UserService, running.origin, token);
  const auth = clientOf(AuthService, running.origin, token);
  expect((await auth.getSession({})).needsOnboarding).toBe(true);
  const { workspaceId } = await users.startOnboarding({});
  // Starting twice must lead to the same workspace and not create a second one.
  expect((await users.startOnboarding({})).workspaceId).toBe(workspaceId);

  // Undefined stands for a closing event. The eight answers yield eight entries: the answer "2"
  // closes the interview, and the empty one after it hears the closing again.
  const asked: (OnboardingStepKind | undefined)[] = [];
  // Overwritten by each notebook event, so the last state is what gets compared.
  let notes: string[] = [];
  // Whoever opens the page again brings no answer, and hears the same question.
  for (const answer of ["", "", "Noor", "Films, Music", "Noor’s films", "A short", "2", ""])
    for await (const { event } of users.interviewTurn({ answer, controls: [INVITE] })) {
      if (event.case === "question") asked.push(event.value.control);
      if (event.case === "notebook") notes = event.value.lines.map((line) => line.value);
      if (event.case === "closing") asked.push(undefined);
    }
  expect(asked).toEqual([TEXT, TEXT, CHOICES, TEXT, CHOICE, INVITE, undefined, undefined]);
  expect(notes).toEqual(["example.com", "Films, Music", "Noor’s films", "A short", "2 invited"]);

  await users.completeOnboarding({ agentName: "Pip" });
  expect(await auth.getSession({})).toMatchObject({ needsOnboarding: false, user: { name: "Noor" } });
  // The refusal shows only when the stream is read, hence the pull for a first event.
  expect((await failureOf(nextOf(users.interviewTurn({})[Symbol.asyncIterator]()))).code).toBe(
    Code.FailedPrecondition,
  );
  const chat = running.cloud.threads.all().find((one) => one.workspaceId === workspaceId);
  const [first] = chat!.log.between(0, 1);
  expect(first?.body.value).toMatchObject({
    text: expect.stringContaining("Hello Noor, Pip here. You make films and music"),
  });
});
