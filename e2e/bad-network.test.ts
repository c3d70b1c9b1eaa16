import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { ownChat } from "~/stand-ins/cloud/agent/access.ts";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { treeAt } from "~/stand-ins/cloud/files/tree.ts";
import { clientOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { cutStreams } from "./cut-streams.ts";
import { hasPlayed } from "./has-played.ts";
import { type Launched, test, wholeBrowser } from "./launch.ts";
import { setNetwork } from "./network.ts";
import { field, openChat, say } from "./open-chat.ts";
import { openFinder, ownFiles } from "./open-files.ts";
import { endOfText, press } from "./press.ts";

test("a message reaches the agent once, whatever becomes of its answer", async () => {
  const zumo = await openChat({ relayed: true });
  const { page, relay } = zumo;
  const write = async (text: string) => {
    await field(page).focus();
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  };
  const texts: string[] = [];
  for (const how of ["lost", "answer lost", "hanging", "engine killed"] as const) {
    const text = `The ${how} cups`;
    texts.push(text);
    if (how !== "engine killed") relay!.break("SessionService/SendMessage", how);
    await write(text);
    if (how === "engine killed") await zumo.killEngine();
    else await expect.poll(relay!.broken).toBe(texts.length);
    await zumo.reload();
    // It is in the chat, or comes back into the composer for another try.
    await expect(async () => {
      await field(page).focus();
      await page.keyboard.press("Enter");
      expect(await said(zumo, [text])).toEqual([text]);
    }).toPass();
    await expect(page.getByRole("log").getByText(text, { exact: true })).toHaveCount(1);
    await expect(field(page)).toHaveText("");
  }
  expect(await said(zumo, texts)).toEqual(texts);
});

test("what was pressed right before the window closed is done, also over a slow line", async () => {
  const zumo = await openChat({ relayed: true, environment: wholeBrowser });
  const { page, relay, cloud } = zumo;
  relay!.break("SessionService/SendMessage", "lost");
  relay!.break("SessionService/SendMessage", "late");
  relay!.break("AuthService/SignOut", "late");
  await page.keyboard.type("The last cup of the day");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
  await expect.poll(relay!.broken).toBeGreaterThan(0);
  await zumo.restart();
  await expect(zumo.page.getByRole("textbox", { name: "Email" })).toBeVisible();
  await expect.poll(() => cloud.cloud.state.signIns).toEqual([]);
  cloud.cloud.state.codes = [];
  const token = await signIn(cloud.origin);
  expect(await said({ cloud, token }, ["The last cup of the day"])).toEqual(["The last cup of the day"]);
});

test("everything stays live, whatever becomes of a stream", async () => {
  const zumo = await openChat({ relayed: true });
  const { page, relay, cloud, log } = zumo;
  const { item } = await openFinder(page);
  await item("Zumo").dblclick();
  await expect(item("Moodboard")).toBeVisible();
  const own = ownFiles(zumo);
  const { threads, state } = cloud.cloud;
  const personId = state.people[0]!.id;
  const chat = ownChat(cloud.cloud, sampleWorkspaces[0].id, personId)!;
  const hows = ["lost", "ends inside a message", { page: 401 }, { page: 403 }] as const;
  for (const [index, how] of hows.entries()) {
    for (const stream of [
      "SessionService/WatchSession",
      "SessionService/WatchWorkspace",
      "EventService/WatchRepository",
    ])
      relay!.break(stream, how);
    await cutStreams(cloud.origin);
    await expect.poll(relay!.broken).toBe(3 * (index + 1));

    putFile(cloud.cloud, own, `After fault ${index}.txt`, Buffer.from("Cut"), {
      personId,
    });
    threads.add(chat, {
      title: `Task ${index}`,
      parentSessionId: chat.id,
      depth: 1,
      turn: { id: randomUUID(), state: "running" },
    });
    await say(page, `Thank you, ${index}`);
    await expect(item(`After fault ${index}.txt`)).toBeVisible();
    await expect(page.getByRole("complementary").getByRole("link", { name: `Task ${index}` })).toBeVisible();
    await expect(log.getByText(`Thank you, ${index}`, { exact: true })).toHaveCount(1);
  }
});

test("one lost call takes no picture away", async () => {
  const { page, relay } = await openChat({ relayed: true });
  const { item } = await openFinder(page);
  await item("Zumo").dblclick();
  const lost = ["ListDirectory", "GetThumbnails", "OpenRead"];
  for (const method of lost) relay!.break(`FileService/${method}`, "lost");
  await item("Moodboard").dblclick();
  await expect(item("Dusk.webp").locator("img[src^=http]")).toBeVisible();
  await item("Dusk.webp").click();
  await page.keyboard.press("Space");
  // The file itself, in the place of its small picture.
  await expect(page.getByRole("dialog").locator("img[src*='/bytes/files/']")).toBeVisible();
  expect(relay!.broken()).toBe(lost.length);
});

test("a video whose bytes can't be had for a while plays by itself once they can, also where it is noted", async () => {
  const { page, cloud } = await openChat();
  const { finder, item } = await openFinder(page);
  const picker = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Attach files" }).click();
  await (await picker).setFiles(join(import.meta.dirname, "../packages/samples/files/look-with-music.mp4"));
  const notes = page.getByRole("button", { name: "Add notes to look-with-music.mp4" });
  await expect(notes).toBeEnabled();
  /** Until it was asked again and again whether they are there. */
  const withoutBytes = async (open: () => Promise<void>) => {
    cloud.setFaults({ "Bytes/Get": { cut: true } });
    const before = cloud.callsOf("Bytes/Get");
    await open();
    await expect.poll(() => cloud.callsOf("Bytes/Get")).toBeGreaterThan(before + 3);
    cloud.setFaults({});
  };
  for (const name of ["Zumo", "Kiln & Co", "Film"]) await item(name).dblclick();
  await withoutBytes(() => item("First look.mp4").dblclick());
  await hasPlayed(finder.getByRole("application", { name: "First look.mp4" }));
  await withoutBytes(() => notes.click());
  await expect(page.getByRole("dialog").getByRole("button", { name: "Next frame" })).toBeEnabled();
});

test("forty files arrive whole, over a break of the network and a look at the settings", async () => {
  const zumo = await openChat();
  const { page } = zumo;
  const { item } = await openFinder(page);
  await item("Zumo").dblclick();
  await expect(item("Moodboard")).toBeVisible();
  const names = Array.from({ length: 40 }, (_, index) => `Take ${index}.txt`);
  const dropped = await page.evaluateHandle((all) => {
    const data = new DataTransfer();
    for (const name of all) data.items.add(new File([name], name, { type: "text/plain" }));
    return data;
  }, names);
  // So that some are still to come when the network goes.
  zumo.cloud.setFaults({ "FileService/ApplyEdits": { delayMs: 200 } });
  const area = item("MEMORY.md");
  await area.dispatchEvent("dragover", { dataTransfer: dropped });
  await area.dispatchEvent("drop", { dataTransfer: dropped });

  const arrived = () => {
    const tree = [...treeAt(ownFiles(zumo)).values()];
    return names.filter((name) => tree.some((node) => node.name === name)).length;
  };
  await expect.poll(arrived, { intervals: [10] }).toBeGreaterThan(2);
  await setNetwork(zumo, false);
  await page.waitForTimeout(3000);
  expect(arrived()).toBeLessThan(names.length);
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await expect(page.getByRole("link", { name: "Back to app" })).toBeVisible();
  // That they are there is told for a few seconds only.
  await setNetwork(zumo, true);
  await expect(page.getByText("Uploaded 40 items")).toBeVisible();
  expect(arrived()).toBe(names.length);
});

test("pressing again does what was asked once, when the answer got lost", async () => {
  const zumo = await openChat({ relayed: true });
  const { page, relay } = zumo;
  const lost = "The connection was lost.";
  /** More than the app repeats by itself. */
  const loseAnswers = () => relay!.break("FileService/ApplyEdits", "answer lost", 4);
  const dialog = page.getByRole("dialog");
  const paths = () => [...treeAt(ownFiles(zumo)).values()].map(({ name }) => name);
  const { finder, item } = await openFinder(page);
  await item("Zumo").dblclick();

  await item("Moodboard").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Rename…" }).click();
  await page.getByRole("textbox", { name: "Name" }).fill("Mood");
  loseAnswers();
  await page.keyboard.press("Enter");
  await expect(dialog).toContainText(lost);
  await press(page.getByRole("textbox", { name: "Name" }), "Enter");
  await expect(dialog).toHaveCount(0);
  await expect(item("Mood")).toBeVisible();

  for (const name of ["One", "Two", "Three"]) {
    await finder.getByRole("button", { name: "Add files" }).click();
    await page.getByRole("menuitem", { name: "New folder" }).click();
    await page.getByRole("textbox", { name: "Name" }).fill(name);
    if (name === "One") loseAnswers();
    await page.keyboard.press("Enter");
    if (name === "One") {
      await expect(dialog).toContainText(lost);
      await press(page.getByRole("textbox", { name: "Name" }), "Enter");
    }
    await expect(dialog).toHaveCount(0);
  }
  expect(paths().filter((name) => name === "One")).toHaveLength(1);

  await item("One").click();
  for (const name of ["Two", "Three"]) await item(name).click({ modifiers: ["ControlOrMeta"] });
  await page.keyboard.press("Delete");
  loseAnswers();
  await dialog.getByRole("button", { name: "Delete", exact: true }).click();
  await expect(dialog).toContainText(lost);
  await dialog.getByRole("button", { name: "Delete", exact: true }).click();
  await expect(dialog).toHaveCount(0);
  expect(paths().filter((name) => ["One", "Two", "Three"].includes(name))).toEqual([]);

  await item("MEMORY.md").dblclick();
  await finder.getByRole("button", { name: "Edit", exact: true }).click();
  const text = finder.getByRole("textbox");
  await text.press(endOfText);
  await text.pressSequentially("- Never film before seven");
  loseAnswers();
  await finder.getByRole("button", { name: "Save", exact: true }).click();
  await expect(finder.getByRole("alert")).toContainText(lost);
  await finder.getByRole("button", { name: "Save", exact: true }).click();
  await expect(finder.getByRole("listitem").filter({ hasText: "Never film before seven" })).toBeVisible();
});

test("what is answered, allowed and stopped counts, when the word of it got lost", async () => {
  const { page, relay, log, cloud } = await openChat({ relayed: true });
  const repeats = async (method: string, act: () => Promise<void>): Promise<void> => {
    relay!.break(method, "answer lost");
    await act();
    await expect.poll(() => cloud.callsOf(method)).toBe(2);
  };
  await say(page, "Ask me something");
  await repeats("SessionService/AnswerQuestion", () => page.getByRole("button", { name: "Both" }).click());
  await expect(log).toContainText("Both, then.");
  await say(page, "You have my permission for a command");
  await repeats("SessionService/DecideApproval", () => page.getByRole("button", { name: "Allow" }).click());
  await expect(log).toContainText("Thank you, that’s done.");

  cloud.cloud.heldAt.add("*");
  await say(page, "Do some research on glazes");
  await expect(log).toContainText("I’ll begin with");
  await repeats("SessionService/AbortTurn", () => page.getByRole("button", { name: "Stop" }).click());
  await expect(log).toContainText("Stopped.");
  await expect(page.getByRole("alert")).toHaveCount(0);
});

/** Which of these texts the service has, as often as it has them. */
async function said({ cloud, token }: Pick<Launched, "cloud" | "token">, texts: readonly string[]) {
  const sessions = clientOf(SessionService, cloud.origin, token);
  const workspaceId = sampleWorkspaces[0].id;
  const sessionId = (await sessions.getMainSession({ workspaceId })).session!.id;
  const { entries } = await sessions.listEntries({ workspaceId, sessionId, pageSize: 1000 });
  return entries.flatMap(({ body }) =>
    body.case === "message" && texts.includes(body.value.text) ? [body.value.text] : [],
  );
}
