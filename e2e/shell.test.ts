/*
 * Drives the running app against a played cloud, mostly by keyboard, and checks the sidebar, the
 * search, the dialogs, the shortcuts and the notice of an outage. Each test launches the app
 * signed in as one sample person, then acts on the page while it changes the cloud's data or
 * faults directly. The helpers at the bottom find things by role and accessible name, and reach
 * buttons by tabbing, so a control that drops out of the tab order fails a test. Checks between
 * the steps double as waits: a key goes to whatever has the focus, so the focus has to arrive
 * first.
 */
import { randomUUID } from "node:crypto";
import { expect, type Page } from "@playwright/test";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { chooseInMenu } from "./choose-in-menu.ts";
import { cutStreams } from "./cut-streams.ts";
import { launch, type Launched, test } from "./launch.ts";

/**
 * Both are taken by position. The first person has to choose an organization after signing in,
 * while the tests of the second find the sidebar at once, so another order in the sample list
 * would break the first steps of the tests.
 */
const [maya, jonas] = samplePeople;
const workspaceId = sampleWorkspaces[0].id;

test("a tour of the app without a mouse", async () => {
  const zumo = await launch({ signedInAs: maya.email });
  const { page, cloud } = zumo;
  const { keyboard } = page;
  await openOrganization(page, "Tidewater Studio");
  await expect(entry(page, /^Kiln & Co/)).toBeVisible();

  // Nothing waits between these three steps, so the search has to take letters typed directly
  // after it opens, and Enter has to act on what they found.
  await keyboard.press("Meta+K");
  await keyboard.type("kiln");
  await keyboard.press("Enter");
  await expect(entry(page, /^Kiln & Co/)).toHaveAttribute("aria-current", "page");
  // They write there at once.
  await expect(page.getByRole("textbox", { name: "Instruction for Zumo" })).toBeFocused();

  await keyboard.press("Meta+K");
  await keyboard.type("new space");
  await keyboard.press("Enter");
  await expect(page.getByRole("textbox", { name: "Name" })).toBeFocused();
  await keyboard.type("Autumn window");
  // One Tab leads from the name to the field for people. Each option is awaited before Enter, as
  // the key could otherwise come before the suggestion it is meant to take.
  await keyboard.press("Tab");
  await keyboard.type("jonas");
  await expect(page.getByRole("option", { name: /Jonas Lindqvist/ })).toBeVisible();
  await keyboard.press("Enter");
  await keyboard.type("guest@else.example");
  await expect(page.getByRole("option", { name: "Invite guest@else.example" })).toBeVisible();
  await keyboard.press("Enter");
  await pressButton(page, "Create Space");
  // A string name matches any part of the accessible name, so this passes with or without further
  // words after it, such as a mention of the invited guest.
  await expect(entry(page, "Autumn window, shared with Jonas Lindqvist")).toHaveAttribute(
    "aria-current",
    "page",
  );

  await test.step("the files beside the chat", async () => {
    await pressButton(page, "Finder");
    await expect(page.getByRole("region", { name: "Files" })).toBeFocused();
    // The doubled backslash is a single character in the string, so the keys are Meta and
    // backslash. The focus has to return to the button that opened the files, or somebody without
    // a mouse would lose their place.
    await keyboard.press("Meta+\\");
    await expect(page.getByRole("main").getByRole("button", { name: "Finder" })).toBeFocused();
  });

  await test.step("somebody else in the Space", async () => {
    await pressButton(page, "Autumn window options");
    await pressItem(page, "People");
    const field = page.getByRole("combobox", { name: "Invite people" });
    await expect(field).toBeFocused();
    await keyboard.type("priya");
    await expect(page.getByRole("option", { name: /Priya/ })).toBeVisible();
    await keyboard.press("Enter");
    await pressButton(page, "Add to Space");
    // Asks only that the announcement is in the document, not that it can be seen, as a status may
    // be meant for screen readers alone.
    await expect(page.getByRole("status").getByText(/^Added Priya/)).toBeAttached();
    // The field keeps the focus after somebody is added, so that the next name can be typed
    // without tabbing back.
    await expect(field).toBeFocused();
    await keyboard.press("Escape");
    await expect(page.getByRole("dialog")).toBeHidden();
  });

  await test.step("keys of one's own", async () => {
    await leaveField(page);
    await keyboard.press("?");
    const refusal = page.getByRole("alert");
    // Narrows the list to one label, then tabs to its button, after which the next key press
    // counts as the new shortcut. The button's name goes on after "now", so the expression is
    // anchored only at its start. The label goes into it unescaped and must hold no characters
    // that are special there.
    const record = async (label: string, combo: string) => {
      await page.getByRole("textbox", { name: "Search shortcuts" }).fill(label);
      await pressButton(page, new RegExp(`^Change ${label}, now`));
      await keyboard.press(combo);
    };
    await record("Previous file", "Shift+J");
    await expect(refusal).toHaveText(
      "Shift with Previous file's key goes further, so pick a key without Shift.",
    );
    // Escape ends the recording that the refusal left open, but not the dialog, whose search field
    // the next call fills.
    await keyboard.press("Escape");
    await record("Show or hide the side panel", "Enter");
    await expect(refusal).toHaveText("Enter means the same everywhere, so it can't be a shortcut.");
    // A refusal leaves the recording open, so the next keys follow without another trip to the
    // button: Meta+C and Meta+K are refused as well, and Meta+J is taken.
    await keyboard.press("Meta+C");
    await expect(refusal).toContainText("belongs to the app's menu. Pick another key.");
    await keyboard.press("Meta+K");
    await expect(refusal).toContainText("already does Search. Pick another key, or change Search first");
    await keyboard.press("Meta+J");
    await expect(refusal).toBeHidden();
    // The name of the button now ends in the mark of a changed shortcut, and the focus is back on
    // it once the recording is over.
    await expect(page.getByRole("button", { name: /changed from its default$/ })).toBeFocused();
    await pressButton(page, "Reset Show or hide the side panel");
    // With the single change undone nothing differs from the defaults, so there is nothing left to
    // reset.
    await expect(page.getByRole("button", { name: "Reset to defaults" })).toBeDisabled();
    await keyboard.press("Escape");
    await expect(page.getByRole("dialog")).toBeHidden();
  });

  await chooseInMenu(zumo, "Send Feedback…");
  await expect(page.getByRole("textbox", { name: "Feedback" })).toBeFocused();
  await keyboard.type("  The glaze looks right now. ");
  await pressButton(page, "Send Feedback");
  await expect(page.getByText("Thanks for the feedback")).toBeVisible();
  // Compared with an array, toMatchObject also checks the length, so there must be exactly one
  // entry, without the spaces typed around it. The state is read once, with no retry, so the wait
  // for the thanks has to come first.
  expect(cloud.cloud.state.feedback).toMatchObject([
    { personId: maya.id, text: "The glaze looks right now." },
  ]);

  await pressButton(page, "Account menu");
  await pressItem(page, "Switch organization…");
  await openOrganization(page, "Harbor Press");
  await expect(entry(page, "Quill")).toBeVisible();

  await pressButton(page, "Account menu");
  await pressItem(page, "Sign out");
  await expect(page).toHaveURL(/login/);
});

test("the sidebar follows a task without asking for the lists again", async () => {
  const { page, cloud } = await launch({ signedInAs: jonas.email });
  await expect(entry(page, /^Kiln & Co/)).toBeVisible();
  const { threads } = cloud.cloud;
  const chat = await findChat(cloud, jonas.id);
  // Builds one entry for each method, such as "SpaceService/ListSpaces": { code: "internal" }.
  // With these reads failing, whatever the sidebar shows from here on must have reached it another
  // way. The faults come after the sidebar and the chat are there, as both have to load first.
  cloud.setFaults(
    Object.fromEntries(
      ["SessionService/GetMainSession", "SessionService/ListSessions", "SpaceService/ListSpaces"].map(
        (method) => [method, { code: "internal" }],
      ),
    ),
  );

  // The apostrophe in the list's name is the curly one; a straight one would not match it. A
  // locator searches only when it is used, so it can be made before the task exists.
  const row = page.getByRole("list", { name: "Zumo’s tasks" }).getByRole("link", { name: /Mix the glaze/ });
  const task = threads.add(chat, {
    title: "Mix the glaze",
    parentSessionId: chat.id,
    depth: 1,
    turn: { id: randomUUID(), state: "running" },
  });
  await expect(row.getByRole("img", { name: "Working" })).toBeVisible();
  // The mark on the session and the state of its turn are set by separate calls, and the picture
  // in the row has to end up right after both. Once the turn is terminal, the row goes altogether.
  threads.updateSession(task, { needsAttention: true });
  threads.updateTurn(task, { state: "waiting", waitingOn: "answer" });
  await expect(row.getByRole("img", { name: "Needs you" })).toBeVisible();
  threads.updateSession(task, { needsAttention: false });
  threads.updateTurn(task, { state: "terminal", waitingOn: "", outcome: "completed" });
  await expect(row).toBeHidden();
  await expect(page.getByRole("alert")).toBeHidden();
});

test("a task from the search takes words at once, and one step back leads to where the person was", async () => {
  const { page, cloud } = await launch({ signedInAs: maya.email });
  const { keyboard } = page;
  await openOrganization(page, "Tidewater Studio");
  // Has the cloud make one more session, which the search below finds as "Take 1". If this call
  // fails, it first shows there.
  await fetch(`${cloud.origin}/dev/sessions`, { method: "POST", body: JSON.stringify({ sessions: 1 }) });
  await entry(page, /^Kiln & Co/).click();
  await expect(page.getByRole("region", { name: "Chat with Zumo in Kiln & Co" })).toBeVisible();

  // Set only when the Space's chat is on screen, so that the silence meets the task opened next
  // and not the chat that had to load before it.
  cloud.setFaults({ "SessionService/GetSession": { silent: true } });
  await keyboard.press("Meta+K");
  await keyboard.type("take 1");
  await expect(page.getByRole("option", { name: /^Take 1/ })).toBeVisible();
  await keyboard.press("Enter");
  // The service says nothing of the task, but the list knows it.
  const field = page.getByRole("region", { name: "Chat with Zumo", exact: true }).getByRole("textbox");
  // The exact name keeps "Chat with Zumo in Kiln & Co" out of the match, so this field belongs to
  // the task. It has to take the focus and the words although its session never gets an answer.
  await expect(field).toBeFocused();
  await keyboard.type("Softer light");
  await expect(field).toHaveText("Softer light");

  const spaceChat = page.getByRole("region", { name: "Chat with Zumo in Kiln & Co" });
  await keyboard.press("Meta+[");
  await expect(spaceChat).toBeVisible();

  // The settings lead back there, too.
  await pressButton(page, "Account menu");
  await pressItem(page, "Settings");
  await expect(page.getByRole("heading", { name: "Account" })).toBeVisible();
  await keyboard.press("Escape");
  await expect(spaceChat).toBeVisible();
});

test("the shell tells when the service is away, and when it is back", async () => {
  const { page, cloud } = await launch({ signedInAs: jonas.email });
  await expect(entry(page, "Zumo")).toBeVisible();
  const strip = page.getByText("Zumo is unavailable for the moment.");
  // The star stands for all methods. The header asks for a wait of one second, which keeps the
  // app's next try close enough for the last check to see the strip go.
  cloud.setFaults({ "*": { code: "unavailable", headers: { "retry-after": "1" } } });
  // Streams that are open would go on saying that the service is there.
  await cutStreams(cloud.origin);
  await expect(strip).toBeVisible();
  cloud.setFaults({});
  await expect(strip).toBeHidden();
});

test("who leaves a Space from its chat goes on at the bot, with what they were writing", async () => {
  const { page } = await launch({ signedInAs: jonas.email });
  // The locator is resolved anew at each use. Before leaving it means the field of the Space's
  // chat, and afterwards the one of the person's own chat, which is how the last check on it
  // proves that the words moved.
  const field = page.getByRole("textbox", { name: "Instruction for Zumo" });
  await entry(page, /^Kiln & Co/).click();
  await expect(page.getByRole("region", { name: "Chat with Zumo in Kiln & Co" })).toBeVisible();
  await field.fill("The cups face the window");
  await page.getByRole("button", { name: "Share" }).click();
  await expect(page.getByRole("combobox", { name: /people$/ })).toBeFocused();
  // This press only brings up the question, and the one in the question carries it out. Both
  // buttons have the same name, so each is sought within its own dialog.
  await page.getByRole("dialog", { name: "People" }).getByRole("button", { name: "Leave Space" }).click();
  const question = page.getByRole("dialog", { name: "Leave Kiln & Co?" });
  await question.getByRole("button", { name: "Leave Space" }).click();
  await expect(question).toBeHidden();
  await expect(page.getByRole("dialog", { name: "People" })).toBeHidden();
  await expect(entry(page, /^Kiln & Co/)).toBeHidden();
  await expect(entry(page, "Zumo")).toBeFocused();
  await expect(page).not.toHaveURL(/space=/);
  await expect(field).toHaveText("The cups face the window");
  await expect(page.getByText("What you were writing there is in your own chat now")).toBeVisible();
  // Whoever leaves by their own doing isn't told that they are out. This comes after the other
  // notice is visible, since an absence proves little while notices may still be on their way.
  await expect(page.getByText("You’re no longer in Kiln & Co")).toHaveCount(0);
});

test("the sidebar is as wide as the person made it, and makes way in narrow windows", async () => {
  const zumo = await launch({ signedInAs: jonas.email });
  const { page } = zumo;
  const sidebar = page.getByRole("complementary", { name: "Zumo navigation" });
  // A sidebar that isn't visible has no box, and the result is then undefined, so a poll goes on
  // instead of throwing.
  const width = async () => (await sidebar.boundingBox())?.width;
  const edge = page.getByRole("separator", { name: "Resize the sidebar" });
  // Grabs the edge 4 pixels from its left side at half its height, and lets go at the absolute
  // position given, not at a distance from the start. Drag(300) therefore ends in a width of 300.
  // The eight steps give the page several moves, as a hand would.
  const drag = async (to: number) => {
    const { x, y, height } = (await edge.boundingBox())!;
    await page.mouse.move(x + 4, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(to, y + height / 2, { steps: 8 });
    await page.mouse.up();
  };
  await expect(sidebar).toBeVisible();
  await drag(300);
  await expect.poll(width).toBe(300);
  // Somebody holds the key down, and the sidebar is still on its way when the next press comes.
  await edge.evaluate(async (element) => {
    // The presses are dispatched inside the page with just a microtask between them, so no frame
    // is painted from the first to the ninth. Presses sent from the test would each take a round
    // trip and give the sidebar time to settle.
    for (let count = 0; count < 9; count += 1) {
      element.dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowLeft", bubbles: true }));
      await Promise.resolve();
    }
  });
  await expect.poll(width).toBe(80);
  await drag(300);
  await expect.poll(width).toBe(300);
  // Let go at 140, the sidebar doesn't stay there but goes on to its narrow form of 80, in which
  // the conversations can still be reached.
  await drag(140);
  await expect(page.getByRole("navigation", { name: "Conversations" })).toBeVisible();
  await expect.poll(width).toBe(80);
  await zumo.reload();
  await expect(page.getByRole("navigation", { name: "Conversations" })).toBeVisible();

  // At this width the sidebar leaves the page and opens as a dialog from a button. Following a
  // link has to close that dialog, or it would cover the chat.
  await page.setViewportSize({ width: 700, height: 800 });
  await expect(page.getByRole("complementary")).toBeHidden();
  await page.getByRole("button", { name: "Zumo navigation" }).click();
  await page
    .getByRole("dialog")
    .getByRole("link", { name: /^Kiln & Co/ })
    .click();
  await expect(page).toHaveURL(/space=/);
  await expect(page.getByRole("dialog")).toBeHidden();

  // In a narrow window the Finder lies over the chat.
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  await expect(page.getByRole("region", { name: "Finder" })).toBeVisible();
  await page.getByRole("link", { name: "Chat", exact: true }).click();
  await expect(page.getByRole("region", { name: "Finder" })).toBeHidden();
  await page.getByRole("button", { name: "Share", exact: true }).click();
  await expect(page.getByRole("dialog", { name: "People" })).toBeVisible();
});

/**
 * Looks only inside the complementary region, so it finds nothing while a narrow window keeps the
 * sidebar in a dialog. The test of the width looks for its link in the dialog for that reason.
 */
function entry(page: Page, name: string | RegExp) {
  return page.getByRole("complementary").getByRole("link", { name });
}

/** Tabs through the page to the button, as somebody without a mouse does, and presses it. */
async function pressButton(page: Page, name: string | RegExp): Promise<void> {
  await tabTo(page, page.getByRole("button", { name, exact: true }));
  await page.keyboard.press("Enter");
}

async function pressItem(page: Page, name: string): Promise<void> {
  const item = page.getByRole("menuitem", { name });
  await expect(item).toBeVisible();
  // Each try presses the key once and then looks, so the poll ends on the very press that brings
  // the focus to the item, and Enter acts on that one.
  const goOn = async () => {
    await page.keyboard.press("ArrowDown");
    return item.evaluate((element) => element === document.activeElement);
  };
  await expect.poll(goOn).toBe(true);
  await page.keyboard.press("Enter");
}

async function openOrganization(page: Page, name: string): Promise<void> {
  // The name may stand anywhere in the button's, and the first match is taken, as other buttons
  // may mention the organization too. The wait for the sidebar at the end lets callers go on at
  // once.
  await tabTo(page, page.getByRole("button", { name: new RegExp(name) }).first());
  await page.keyboard.press("Enter");
  await expect(page.getByRole("complementary", { name: "Zumo navigation" })).toBeVisible();
}

async function tabTo(page: Page, target: ReturnType<Page["getByRole"]>): Promise<void> {
  await expect(target).toBeVisible();
  // Looks before each press, so a target that already has the focus costs no Tab. After the 80th
  // press the loop ends without a look; the check below it covers that case, and fails with a
  // readable message when the target was never reached.
  const mostTabs = 80;
  for (let tabs = 0; tabs < mostTabs; tabs += 1) {
    // oxlint-disable-next-line no-await-in-loop -- one key after another
    if (await target.evaluate((element) => element === document.activeElement)) return;
    // oxlint-disable-next-line no-await-in-loop
    await page.keyboard.press("Tab");
  }
  await expect(target).toBeFocused();
}

/** Out of the message field, where "?" is a letter. */
async function leaveField(page: Page): Promise<void> {
  await tabTo(page, page.getByRole("button", { name: "Account menu" }));
}

/**
 * Finds the person's main chat in the sample workspace, the one that belongs to no Space. It polls
 * the cloud's own data first, as the chat may not be there yet, and only that makes the non-null
 * assertion on the result hold.
 */
async function findChat({ cloud }: Launched["cloud"], personId: string) {
  const isChat = (one: ReturnType<typeof cloud.threads.all>[number]) =>
    one.workspaceId === workspaceId &&
    one.personId === personId &&
    one.view.session.main &&
    !one.view.session.spaceId;
  await expect.poll(() => cloud.threads.all().some(isChat)).toBe(true);
  return cloud.threads.all().find(isChat)!;
}
