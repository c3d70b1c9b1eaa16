import { randomUUID } from "node:crypto";
import { expect } from "@playwright/test";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { clientOf } from "~/stand-ins/cloud/testing/client.ts";
import { launch, test } from "./launch.ts";

/** What the desktop's stand-in shows of a notification, and what a person may do with it. */
interface Shown {
  readonly title: string;
  readonly actions: readonly { readonly text: string }[];
  readonly replyPlaceholder: string;
  answer(reply: string): void;
  press(label: string): void;
}

test("what the agent asks can be answered on its notification", async () => {
  test.skip(process.platform === "darwin", "The system's own notifications can't be pressed by a test.");
  const { app, cloud, token } = await launch({ signedInAs: "maya@tidewater.example" });
  const badge = () => app.evaluate((electron) => electron.app.getBadgeCount());
  const shown = () =>
    app.evaluate(({ Notification }) => {
      const all = (Notification as unknown as { readonly shown: ReadonlyMap<string, Shown> }).shown;
      // Notifications with the placeholder "Reply" are dropped, and each one kept becomes a single
      // text of its buttons and placeholder. "Answer" alone therefore means one question without
      // buttons.
      return [...all.values()].flatMap(({ actions, replyPlaceholder }) =>
        replyPlaceholder === "Reply" ? [] : [[...actions.map(({ text }) => text), replyPlaceholder].join()],
      );
    });

  // Maya writes on another device.
  const { activeWorkspaceId: workspaceId } = await clientOf(AuthService, cloud.origin, token).getSession({});
  const sessions = clientOf(SessionService, cloud.origin, token);
  const { session } = await sessions.getMainSession({ workspaceId });
  const write = (text: string) =>
    sessions.sendMessage({ workspaceId, sessionId: session!.id, requestId: randomUUID(), text });

  await write("Ask me something");
  await expect.poll(shown).toEqual(["Answer"]);
  await expect.poll(badge).toBe(1);
  await app.evaluate(({ Notification }) => {
    // The callback runs in the app's own process and can't see this test's variables, so the map
    // is looked up again.
    const all = (Notification as unknown as { readonly shown: ReadonlyMap<string, Shown> }).shown;
    all.values().next().value!.answer("The second one");
  });
  await expect.poll(badge).toBe(0);
  await expect.poll(shown).toEqual([]);
});
