import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";
import { field, openChat, openTaskPage, say, taskLine } from "./open-chat.ts";
import { endOfText } from "./press.ts";
import { comeToRest } from "./row-moves.ts";

test("a task starts in the chat, is followed live, leaves its pictures and has a page of its own", async () => {
  const { page, log: chat, cloud } = await openChat();
  cloud.cloud.heldAt.add("drawing 2 of 3");
  await say(page, "Make three posters");

  // From the sidebar, the task unfolds in the chat that started it.
  const title = "Three posters for Kiln & Co";
  await page.getByRole("complementary").getByRole("link", { name: title }).click();
  const line = taskLine(chat, title);
  await expect(line.getByRole("listitem").first()).toHaveText("Looked through your files");
  await expect(line).toContainText("Waiting for your answer");
  await page.getByRole("button", { name: "Allow" }).click();
  await expect(line).toContainText("Drawing 2 of 3");
  cloud.cloud.heldAt.clear();

  await expect(chat).toContainText("Your posters are ready");
  const result = page.getByRole("region", { name: title });
  const tileOf = (picture: string) =>
    result.locator("[data-kind]", { has: page.getByRole("button", { name: `Open ${picture}` }) });
  for (const picture of ["Morning light", "Three glazes", "Out of the kiln"])
    await expect(tileOf(picture).locator("img").last()).toHaveJSProperty("complete", true);
  await expect(result.getByRole("button", { name: "Download all" })).toBeVisible();

  await openTaskPage(page, line);
  await expect(page.getByRole("heading", { name: title })).toBeVisible();
  await expect(chat).toContainText("Started by Zumo from Chat");
  await expect(chat).toContainText(/Made 3 files · 120.credits/);
  await expect(chat.getByText("Done", { exact: true })).toBeVisible();
});

test("a reply to a task reads the same in the chat and on the task's page, until it is taken back", async () => {
  const { page, log, cloud, reload } = await openChat();
  cloud.cloud.heldAt.add("drawing 2 of 3");
  await say(page, "Make three posters");
  const title = "Three posters for Kiln & Co";
  await page.getByRole("complementary").getByRole("link", { name: title }).click();
  await page.getByRole("button", { name: "Allow" }).click();
  const line = taskLine(log, title);
  await expect(line).toContainText("Drawing 2 of 3");
  await line.getByRole("button", { name: "Reply to this task" }).click();
  await page.keyboard.type("One of them in blue");
  await page.getByRole("button", { name: "Queue message" }).click();

  const reply = line.getByRole("listitem").filter({ hasText: "One of them in blue" });
  const when = "Queued · runs when this task is done";
  await expect(reply).toContainText(when);
  await reload();
  await page.getByRole("complementary").getByRole("link", { name: title }).click();
  await expect(reply).toContainText(when);

  await openTaskPage(page, line);
  await expect(log).toContainText(when);
  await page.getByRole("button", { name: "Cancel queued message “One of them in blue”" }).click();
  await page.goBack();
  await expect(line.getByRole("listitem").first()).toBeVisible();
  await expect(reply).toBeHidden();
});

test("a skill that a task wrote is tried at once and says what it does, and a reply to the task is called off", async () => {
  const { page, log } = await openChat();
  await say(page, "Write a skill");
  await log.getByRole("button", { name: "Try skill" }).click();
  await expect(field(page)).toContainText("studio-captions");
  await field(page).press(endOfText);
  await page.keyboard.type(" Thank you");
  await page.keyboard.press("Enter");
  // What scrolls away from under the pointer tells nothing.
  await expect(log).toContainText("I’ll be here when the next idea comes.");
  await comeToRest(page);
  await log.locator("[data-request]").getByText("studio-captions").hover();
  await expect(page.getByRole("tooltip")).toContainText("Words captions the way the studio does.");

  const task = taskLine(log, "A skill for captions");
  await task.getByRole("button", { name: "A skill for captions" }).click();
  await task.getByRole("button", { name: "Reply to this task" }).click();
  const addressee = page.getByText("Replying to A skill for captions");
  await expect(addressee).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(addressee).toHaveCount(0);
});

test("a Space's task works in the files of the Space, and in none while nobody knows where these are", async () => {
  const { page, cloud, reload } = await launch({ signedInAs: "maya@tidewater.example" });
  await page.getByText("Tidewater Studio").click();
  await expect(page.getByRole("log", { name: "Messages" })).toBeVisible();
  await fetch(`${cloud.origin}/dev/sessions`, {
    method: "POST",
    body: JSON.stringify({ space: "Kiln & Co", sessions: 1 }),
  });
  const task = cloud.cloud.threads.all().find(({ view }) => view.session.title === "Take 1")!;
  await page.evaluate((address) => history.replaceState({}, "", address), `/sessions/${task.id}?log=true`);
  cloud.setFaults({ "SpaceService/ListSpaces": { code: "unavailable", message: "Later." } });
  await reload();
  const attach = page.getByRole("button", { name: "Attach files" });
  await expect(page.getByText("Your Spaces couldn’t be loaded.").last()).toBeVisible();
  await expect(attach).toBeDisabled();

  cloud.setFaults({});
  await reload();
  await expect(attach).toBeEnabled();

  // What is attached lies in the Space, and opens there when the task's log names it.
  const picker = page.waitForEvent("filechooser");
  await attach.click();
  await (await picker).setFiles({ name: "plan.txt", mimeType: "text/plain", buffer: Buffer.from("Glaze") });
  await expect(page.getByRole("button", { name: "Remove plan.txt" })).toBeVisible();
  // It can be sent once it is there.
  await expect(page.getByRole("button", { name: /^Send / })).toBeEnabled();
  const words = {
    messageId: crypto.randomUUID(),
    role: "agent",
    text: "I keep to [the plan](Attachments/plan.txt).",
  };
  task.log.append({ turnId: task.view.session.turn!.id, body: { case: "message", value: words } });
  cloud.cloud.threads.interrupt(task);
  await page.getByText("the plan", { exact: true }).click();
  await expect(page.getByRole("region", { name: "Chat with Zumo in Kiln & Co" })).toBeVisible();
  const panel = page.getByRole("region", { name: "Finder" });
  await expect(panel.getByRole("tab", { name: "plan.txt", selected: true })).toBeVisible();
  await expect(panel).toContainText("Glaze");
});

test("a long log opens at its end, shows what came before as one scrolls up, and leaves nothing behind", async () => {
  const { page, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  await page.getByText("Tidewater Studio").click();
  const log = page.getByRole("log", { name: "Messages" });
  await expect(page.getByRole("textbox", { name: "Instruction for Zumo" })).toBeVisible();
  const fill = async (load: object): Promise<string> => {
    const answer = await fetch(`${cloud.origin}/dev/sessions`, {
      method: "POST",
      body: JSON.stringify(load),
    });
    return ((await answer.json()) as { readonly sessionId: string }).sessionId;
  };
  await fill({ sessions: 4 });
  const tasks: string[] = [];
  for (const number of [1, 2, 3, 4]) tasks.push(await fill({ task: `Take ${number}`, messages: 1000 }));

  const go = (address: string) =>
    page.evaluate((to) => {
      history.pushState({}, "", to);
      dispatchEvent(new PopStateEvent("popstate"));
    }, address);
  const devtools = await page.context().newCDPSession(page);
  const countNodes = async (): Promise<number> => {
    await devtools.send("HeapProfiler.collectGarbage");
    return (await devtools.send("Memory.getDOMCounters")).nodes;
  };
  const goHome = async (): Promise<void> => {
    await go("/");
    await expect(page.getByRole("region", { name: "Chat with Zumo" })).toBeVisible();
  };
  const openLog = async (task: string): Promise<void> => {
    await go(`/sessions/${task}?log=true`);
    await expect(log).toContainText("Take 500 has softer edges");
  };
  // What pages load once stays.
  await openLog(tasks[0]!);
  const opened = await countNodes();
  await goHome();
  const before = await countNodes();
  for (const task of tasks.slice(1)) await openLog(task);
  await expect(log).not.toContainText("Note 701:");
  await log.hover();
  await expect(async () => {
    await page.mouse.wheel(0, -4000);
    await expect(log).toContainText("Note 701:", { timeout: 100 });
  }).toPass();
  await goHome();
  // One closed view may wait for the next to take its place.
  await expect.poll(async () => (await countNodes()) - before).toBeLessThan(opened - before);
});
