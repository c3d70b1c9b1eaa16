import { expect } from "@playwright/test";
import { openChat } from "~/stand-ins/cloud/testing/chat.ts";
import { launch, test, type Launched } from "./launch.ts";

// A person's own notification centre can't be pressed by a test.
test.skip(process.platform === "darwin");

/** A notification of the played system. */
interface Shown {
  readonly title: string;
  readonly body: string;
  readonly actions: readonly { readonly text: string }[];
  press(label: string): void;
  answer(reply: string): void;
}

test("the agent's questions are answered on the notification, and leave the inbox and the badge", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const chat = await openChat(zumo.cloud.origin, { token: zumo.token });

  await chat.send("Ask me something");
  await expect.poll(() => notifications(zumo)).toEqual([{ body: "Who is it for?", buttons: [] }]);
  await expect.poll(() => badge(zumo)).toBe(1);
  await newest(zumo, "answer", "Both");
  await chat.answered();
  await expect.poll(() => badge(zumo)).toBe(0);

  await chat.send("May you run a command? You have my permission to ask.");
  await expect
    .poll(() => notifications(zumo))
    .toContainEqual(expect.objectContaining({ buttons: ["Allow", "Deny"] }));
  await newest(zumo, "press", "Allow");
  await chat.answered();
  expect(chat.view().closedApprovals).toEqual([expect.objectContaining({ state: "approved" })]);
  chat.leave();
});

test("the service knows whether the person is there", async () => {
  const { app, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  const state = () => cloud.cloud.state.devices.map((device) => device.state);
  await expect.poll(state).toEqual(["active"]);
  await app.evaluate(({ powerMonitor }) => void powerMonitor.emit("lock-screen"));
  await expect.poll(state).toEqual(["locked"]);
  await app.evaluate(({ powerMonitor }) => void powerMonitor.emit("unlock-screen"));
  await expect.poll(state).toEqual(["active"]);
});

function notifications({ app }: Launched) {
  return app.evaluate(({ Notification }) =>
    [...(Notification as unknown as { readonly shown: ReadonlyMap<string, Shown> }).shown.values()].map(
      ({ body, actions }) => ({ body, buttons: actions.map(({ text }) => text) }),
    ),
  );
}

function badge({ app }: Launched): Promise<number> {
  return app.evaluate((electron) => electron.app.getBadgeCount());
}

function newest({ app }: Launched, deed: "answer" | "press", text: string): Promise<void> {
  return app.evaluate(
    ({ Notification }, [does, words]) => {
      const { shown } = Notification as unknown as { readonly shown: ReadonlyMap<string, Shown> };
      [...shown.values()].at(-1)![does](words);
    },
    [deed, text] as const,
  );
}
