/*
 * Checks what the app does beyond its window: notifications, the badge, links from outside, and
 * what it tells the service about the person's presence. All tests but the last open a second
 * connection with the person's own token and send messages through it, so that the agent's replies
 * reach the app as news. Notifications are read and pressed in the main process, where the played
 * system keeps those on show. Whether one comes depends on what the cloud knows of the focus, so
 * tests that need a certain focus set it before they send.
 */
import { expect } from "@playwright/test";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { type Chat, openChat } from "~/stand-ins/cloud/testing/chat.ts";
import { patienceMs } from "~/tests/patience.ts";
import { chooseInMenu } from "./choose-in-menu.ts";
import { launch, test, type Launched } from "./launch.ts";
import { openFromOutside } from "./open-from-outside.ts";
import { press } from "./press.ts";
import { openStudio } from "./studio.ts";

// A person's own notification centre can't be pressed by a test.
test.skip(process.platform === "darwin");

/** A notification of the played system. */
interface Shown {
  readonly title: string;
  readonly body: string;
  readonly actions: readonly { readonly text: string }[];
  /**
   * These three are called by name from newest(), which passes a text each time. A click has no
   * use for it.
   */
  press(label: string): void;
  answer(reply: string): void;
  click(): void;
}

test("the agent's question is answered on the notification, and is gone everywhere", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { page, cloud } = zumo;
  await openStudio(page);
  const chat = await openChat(cloud.origin, { token: zumo.token });
  const choice = page.getByRole("button", { name: "Both" });

  // Has to come before the message, as a question is notified only while the person is away.
  await looksAt(chat, false, zumo);
  await chat.send("Ask me something");
  // A question comes without buttons, as it is answered with text. The reply "Both" below is also
  // the label of a choice in the chat.
  await expect.poll(() => notifications(zumo)).toEqual([{ body: "Who is it for?", buttons: [] }]);
  await expect.poll(() => badge(zumo)).toBe(1);
  await expect(choice).toBeVisible();
  await newest(zumo, "answer", "Both");
  await chat.answered();
  await expect.poll(() => badge(zumo)).toBe(0);
  expect(cloud.cloud.state.notifications.filter(({ kind }) => kind === "question")).toMatchObject([
    { state: "resolved" },
  ]);
  await expect(choice).toBeHidden();

  await looksAt(chat, true, zumo);
  await chat.send("May you run a command? You have my permission to ask.");
  await expect(page.getByRole("button", { name: "Allow" })).toBeVisible();
  // Read once, so it must follow the wait for the button: before the request has arrived, an empty
  // list would prove nothing. It also shows that the notification answered earlier is gone.
  expect(await notifications(zumo)).toEqual([]);
  chat.leave();
});

test("an answer that was read on screen is no news after the next start", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  await openStudio(zumo.page);
  const chat = await openChat(zumo.cloud.origin, { token: zumo.token });
  await looksAt(chat, true, zumo);
  await chat.send("Thanks");
  await chat.answered();
  chat.leave();
  await zumo.restart();
  // The app says that its person is there once it has shown what was new.
  await expect.poll(() => zumo.cloud.cloud.state.devices).toMatchObject([{ focused: true, sessionId: "" }]);
  // Read right after the restart, the list could be empty merely because it was too early, so the
  // wait for the device above has to stay in front.
  expect(await notifications(zumo)).toEqual([]);
});

test("a permission is given on the notification", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const chat = await openChat(zumo.cloud.origin, { token: zumo.token });
  await chat.send("May you run a command? You have my permission to ask.");
  await expect
    .poll(() => notifications(zumo))
    .toEqual([expect.objectContaining({ buttons: ["Allow", "Deny"] })]);
  await newest(zumo, "press", "Allow");
  await chat.answered();
  // The chat is the second connection, not the app, so this shows that the press on the
  // notification reached the cloud.
  expect(chat.view().closedApprovals).toEqual([expect.objectContaining({ state: "approved" })]);
  chat.leave();
});

test("with no window open, a notification and a link lead to their places", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { app, cloud } = zumo;
  await openStudio(zumo.page);
  const chat = await openChat(cloud.origin, { token: zumo.token });
  // Makes sure that no window is left, and starts to wait for a new one before the deed is done,
  // since a window that opened during the deed would otherwise be missed. The promise is returned
  // from an async function, so callers get the window itself.
  const closeAnd = async (deed: () => Promise<void>) => {
    await chooseInMenu(zumo, "Close");
    await expect.poll(() => app.windows().length).toBe(0);
    const window = app.waitForEvent("window", { timeout: patienceMs });
    await deed();
    return window;
  };
  const byNotification = await closeAnd(async () => {
    await chat.send("Ask me something");
    await expect.poll(() => notifications(zumo)).toMatchObject([{ body: "Who is it for?" }]);
    await newest(zumo, "click", "");
  });
  await expect(byNotification.getByRole("button", { name: "Both" })).toBeVisible();
  const byLink = await closeAnd(() => openFromOutside(zumo, `zumo://w/${sampleWorkspaces[0].id}/tasks`));
  await expect(byLink).toHaveURL(/\/sessions$/);

  await test.step("also while the window is still closing", async () => {
    const window = app.waitForEvent("window", { timeout: patienceMs });
    // Both happen in one call to the main process, so the link arrives before the window has gone.
    // Two calls would leave it time to close. The event is a bare object with the one method that
    // a handler of open-url may call on it.
    await app.evaluate((electron, link) => {
      electron.BrowserWindow.getAllWindows()[0]!.close();
      electron.app.emit("open-url", { preventDefault() {} }, link);
    }, `zumo://w/${sampleWorkspaces[0].id}/settings/account`);
    await expect(await window).toHaveURL(/\/settings\/account$/);
  });
  chat.leave();
});

test("an answer on a notification that doesn’t arrive waits in the chat", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { page, cloud } = zumo;
  await openStudio(page);
  const chat = await openChat(cloud.origin, { token: zumo.token });
  await looksAt(chat, false, zumo);
  await chat.send("Ask me something");
  await expect.poll(() => notifications(zumo)).toMatchObject([{ body: "Who is it for?" }]);
  cloud.setFaults({ "SessionService/AnswerQuestion": { code: "unavailable" } });
  await newest(zumo, "answer", "My sister");
  // The failed answer brings a new notification that points to the chat, where the words wait in
  // the field for the answer.
  await expect.poll(() => notifications(zumo)).toMatchObject([{ body: "Open the chat to try again." }]);
  cloud.setFaults({});
  const answer = page.getByRole("textbox", { name: /^Answer to/ });
  await expect(answer).toHaveText("My sister");
  // A look at the chat and away again, each confirmed by the cloud. The person has to be away when
  // the agent replies to "My sister", or the notification that the next part answers would not
  // come.
  await looksAt(chat, true, zumo);
  await looksAt(chat, false, zumo);
  await press(answer, "Enter");

  // The same goes for a message, which the chat's own field takes.
  await expect.poll(() => notifications(zumo)).toHaveLength(1);
  cloud.setFaults({ "SessionService/SendMessage": { code: "unavailable" } });
  // The question is settled by now, so the same deed on the notification sends a message instead
  // of an answer. That is why the fault is on another method this time.
  await newest(zumo, "answer", "Thanks a lot");
  await expect.poll(() => notifications(zumo)).toMatchObject([{ body: "Open the chat to try again." }]);
  cloud.setFaults({});
  const field = page.getByRole("textbox", { name: "Instruction for Zumo" });
  await expect(field).toHaveText("Thanks a lot");
  // The search takes the focus first, so that the click on the notification has to bring it back
  // to the field, with the words still in it.
  await page.keyboard.press("Meta+K");
  await expect(page.getByRole("combobox", { name: "Search Zumo" })).toBeFocused();
  await newest(zumo, "click", "");
  await expect(field).toBeFocused();
  await expect(field).toHaveText("Thanks a lot");
  chat.leave();
});

test("an answer on a notification outlives the app, also when that quits before it has given up", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { cloud } = zumo;
  await openStudio(zumo.page);
  const chat = await openChat(cloud.origin, { token: zumo.token });
  await looksAt(chat, false, zumo);
  await chat.send("Ask me something");
  await expect.poll(() => notifications(zumo)).toMatchObject([{ body: "Who is it for?" }]);
  cloud.setFaults({ "SessionService/AnswerQuestion": { cut: true } });
  await newest(zumo, "answer", "My sister");
  // Nothing waits between the answer and the restart, so the app quits while the answer is still
  // undelivered. The fault stays in place across the restart, so only what the app itself has kept
  // can fill the field afterwards.
  await zumo.restart();
  await openStudio(zumo.page);
  await expect(zumo.page.getByRole("textbox", { name: /^Answer to/ })).toHaveText("My sister");
  chat.leave();
});

test("the service knows whether the person is there", async () => {
  const { app, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  const state = () => cloud.cloud.state.devices.map((device) => device.state);
  await expect.poll(state).toEqual(["active"]);
  await app.evaluate(({ powerMonitor }) => void powerMonitor.emit("lock-screen"));
  await expect.poll(state).toEqual(["locked"]);
  // The played powerMonitor takes its idle state from a property, set here before the event.
  // Unlocking alone doesn't make the person active: the state has to go from locked to idle.
  await app.evaluate(({ powerMonitor }) => {
    Object.assign(powerMonitor, { idleState: "idle" });
    powerMonitor.emit("unlock-screen");
  });
  await expect.poll(state).toEqual(["idle"]);
});

/** Turns to the window or away from it. The service notifies only whoever it knows to be away. */
async function looksAt({ session }: Chat, focused: boolean, { app, cloud }: Launched): Promise<void> {
  await app.evaluate(({ BrowserWindow }, wanted) => {
    const [window] = BrowserWindow.getAllWindows();
    if (wanted) window!.focus();
    else window!.blur();
  }, focused);
  // Waits until the cloud has heard of it, as a message sent sooner would be handled by the old
  // state. The chat has to be the one open in the window, and the array allows for one device
  // only.
  await expect.poll(() => cloud.cloud.state.devices).toMatchObject([{ focused, sessionId: session.id }]);
}

/**
 * Only plain data can cross from the main process to the test, so the map is turned into a list of
 * texts there. The cast is needed because Electron's own type knows nothing of the shown map.
 */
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

function newest({ app }: Launched, deed: "answer" | "press" | "click", text: string): Promise<void> {
  // A map keeps the order of insertion, so the last value is the newest notification. With none on
  // show this throws, so callers first wait until one is there. The deed and the text go along as
  // arguments because the function runs in the main process and can't see the variables around it.
  return app.evaluate(
    ({ Notification }, [does, words]) => {
      const { shown } = Notification as unknown as { readonly shown: ReadonlyMap<string, Shown> };
      [...shown.values()].at(-1)![does](words);
    },
    [deed, text] as const,
  );
}
