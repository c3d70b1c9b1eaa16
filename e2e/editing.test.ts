/*
 * Puts unsaved text through what could destroy it: closed tabs and windows, sign-outs, switches of
 * organization, saves by other people or the agent, renames and lost answers. Where two people
 * take part, two apps share one cloud, and a relay before the first app can lose or delay its
 * answers. The scenarios lean on the same pattern: type without saving, let something happen
 * elsewhere, then check the field, and save only at the end. Much of the typing goes to whatever
 * has the focus, so a field that was replaced or lost the focus shows up as missing text.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { launch, test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";
import { openFinder, openSpaceFiles } from "./open-files.ts";
import { openFromOutside } from "./open-from-outside.ts";
import { endOfText, press } from "./press.ts";
import { signInByCode } from "./sign-in.ts";

/**
 * The second sample organization, which serves as the place to switch to.
 */
const [, harborPress] = sampleWorkspaces;
const mayaAddress = "maya@tidewater.example";
const cups = join(import.meta.dirname, "../packages/samples/files/two-cups.webp");

// The sentence is typed once and stays unsaved until the last step. Each interruption is followed
// by a look at the same field, so a step that saved or dropped the text would break the ones after
// it.
test("what somebody types into a file outlasts tabs, changes of others, organizations and a sign-out", async () => {
  const zumo = await openChat();
  const { page } = zumo;
  const { finder, field, item, edit } = await openFinder(page);
  await item("Zumo").dblclick();
  await edit("MEMORY.md");
  await field.press(endOfText);
  await field.pressSequentially("- Never film before seven");
  await finder.getByRole("tab", { name: "Finder" }).click();
  await finder.getByRole("tab", { name: "MEMORY.md" }).click();
  await expect(field).toHaveValue(/before seven/);

  await say(page, "Remember that the cups face the window");
  // The agent has to have answered before the save. Saved earlier, the text would go through and
  // there would be no refusal to see.
  await expect(page.getByRole("log")).toContainText("keep that in mind");
  await field.press("Meta+S");
  const refusal = finder.getByRole("alert");
  await expect(refusal).toContainText("MEMORY.md changed since you opened it. Reload before saving.");
  await refusal.getByRole("button", { name: "Reload" }).click();
  await expect(finder).toContainText("Reloaded. Your edits are kept.");
  await expect(field).toHaveValue(/before seven/);

  // The button's name carries "not saved" as long as there are edits; the last line of this test
  // relies on it losing those words.
  await finder.getByRole("button", { name: "Close MEMORY.md, not saved" }).click();
  await expect(page.getByRole("dialog")).toContainText("Discard your changes to MEMORY.md?");
  await page.getByRole("button", { name: "Keep editing" }).click();

  // Closing the window asks outside the page, so the question is read from the app's record and
  // not looked up as a dialog.
  await zumo.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]!.close());
  await expect.poll(zumo.asked).toContain("Leave without saving?");
  await expect(field).toHaveValue(/before seven/);

  // Another organization opens in a new document, which would take the text along.
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Switch organization…" }).click();
  await page.getByRole("button", { name: /^Harbor Press/ }).click();
  await expect(page.getByRole("dialog")).toContainText("Leave without saving?");
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  await page.getByRole("link", { name: "Back" }).click();
  await expect(field).toHaveValue(/before seven/);

  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
  const question = page.getByRole("dialog", { name: "Sign out without saving?" });
  await question.getByRole("button", { name: "Sign out" }).click();
  // The service lets people wait between two codes.
  zumo.cloud.cloud.state.codes = [];
  await signInByCode(zumo, mayaAddress);
  await page.getByText("Tidewater Studio").click();
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  // The sign-out forgot which tabs were open, but not what is unsaved.
  await finder.getByRole("tab", { name: "MEMORY.md" }).click();
  await expect(field).toHaveValue(/before seven/);

  // The merged result is what gets saved: the edit was carried over to the agent's version by the
  // reload above.
  await finder.getByRole("button", { name: "Save", exact: true }).click();
  await expect(finder.getByRole("listitem").filter({ hasText: "Never film before seven" })).toBeVisible();
  await expect(finder.getByRole("button", { name: "Close MEMORY.md", exact: true })).toBeVisible();
});

// The same link is followed twice. The first switch fails on the service's side and has to leave
// the text untouched; the second succeeds and leaves it behind.
test("a link to another organization takes unsaved text along only when it works, after one question", async () => {
  const zumo = await openChat();
  const { page, cloud } = zumo;
  const { field, item, edit } = await openFinder(page);
  await item("Zumo").dblclick();
  await edit("MEMORY.md");
  await field.press(endOfText);
  await field.pressSequentially("- Never film before seven");

  const follow = async () => {
    await openFromOutside(zumo, `zumo://w/${harborPress.id}/tasks`);
    // The order of the names decides which dialog is which. Locators look things up only when
    // used, so the second can be made before its dialog exists.
    const [open, leave] = ["Open in Harbor Press?", "Leave without saving?"].map((name) =>
      page.getByRole("dialog", { name }),
    );
    await open!.getByRole("button", { name: "Open" }).click();
    await leave!.getByRole("button", { name: "Leave" }).click();
  };
  cloud.setFaults({ "WorkspaceService/SelectWorkspace": { code: "unavailable" } });
  await follow();
  await expect(page.getByRole("alert")).toBeVisible();
  await page.getByRole("link", { name: "Back to Chat" }).click();
  await expect(field).toHaveValue(/before seven/);
  // Being asked again proves that the text still counts as unsaved, although the person had
  // already agreed to leave. The exact list also shows that the earlier question was put in the
  // page alone.
  await zumo.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]!.close());
  await expect.poll(zumo.asked).toEqual(["Leave without saving?"]);

  cloud.setFaults({});
  await follow();
  await expect(page).toHaveURL(/\/sessions$/);
  await expect(page.getByRole("link", { name: "Quill", exact: true })).toBeVisible();
  // Still the one question from closing the window: the switch that worked added no second one to
  // the record.
  expect(await zumo.asked()).toHaveLength(1);
});

// Goes through the ways two editors can meet in one file: an untouched field that follows, changes
// that merge, changes that collide, and renames while the other is typing or about to discard.
test("two people edit one file, and neither writes over the other unawares", async () => {
  const maya = await launch({ signedInAs: mayaAddress });
  const jonas = await launch({ signedInAs: "jonas@tidewater.example", service: maya.cloud });
  await maya.page.getByText("Tidewater Studio").click();
  const here = await openSpaceFiles(maya.page);
  await here.upload({ "Notes.md": "# Notes" });
  const there = await openSpaceFiles(jonas.page);
  await here.edit("Notes.md");
  await there.edit("Notes.md");
  await there.field.press(endOfText);
  await there.field.pressSequentially(" by Jonas");
  await there.field.press("Meta+S");
  await expect(there.finder.getByRole("heading", { name: "Notes by Jonas" })).toBeVisible();
  // A field without edits of its own takes over what the other person saved, so the next edits
  // start from the same text.
  await expect(here.field).toHaveValue("# Notes by Jonas");

  // Expects the first person to be editing already and the second not to be; it leaves both out of
  // editing. The second saves first, so the first is refused, reloads, and saves again on top of
  // the newer version. The last argument is what the reload has to say, which differs between a
  // merge and a conflict.
  const bothSave = async (jonasWrites: string, mayaWrites: string, told: string) => {
    await there.finder.getByRole("button", { name: "Edit" }).click();
    await there.field.fill(jonasWrites);
    await here.field.fill(mayaWrites);
    await there.field.press("Meta+S");
    await expect(there.finder.getByRole("button", { name: "Edit" })).toBeVisible();
    await here.field.press("Meta+S");
    await here.finder.getByRole("alert").getByRole("button", { name: "Reload" }).click();
    await expect(here.finder).toContainText(told);
    await here.field.press("Meta+S");
    await expect(here.finder.getByRole("button", { name: "Edit" })).toBeVisible();
  };
  // One adds a paragraph and the other changes the heading, so both fit: the result is the heading
  // "Notes by two" with "Cups." below it.
  await bothSave("# Notes by Jonas\n\nCups.", "# Notes by two", "Reloaded. Your edits are kept.");
  for (const { finder } of [here, there]) {
    await expect(finder.getByRole("heading", { name: "Notes by two" })).toBeVisible();
    await expect(finder.getByText("Cups.")).toBeVisible();
  }

  // Needed because the round before ended the first person's editing, and bothSave opens the
  // editor only for the second.
  await here.finder.getByRole("button", { name: "Edit" }).click();
  // Both rewrite the same line, so nothing can be merged and the save keeps two versions.
  await bothSave("# Jonas was first", "# Maya was second", "Saving keeps both versions, to choose from.");
  await expect(maya.page.getByText("Both versions of Notes.md are kept").first()).toBeAttached();
  await expect(here.finder.getByRole("complementary", { name: "Details" })).toBeFocused();
  const versions = here.finder.getByRole("region", { name: "Conflicting versions" });
  // The last version offered is the one saved second, as the heading that both see afterwards
  // confirms.
  await versions
    .getByRole("button", { name: /^Keep this version/ })
    .last()
    .click();
  for (const { finder } of [here, there])
    await expect(finder.getByRole("heading", { name: "Maya was second" })).toBeVisible();

  // Whoever edits a file that somebody else renames goes on editing it.
  await here.finder.getByRole("button", { name: "Edit" }).click();
  await here.field.fill("# Maya goes on");
  // A handle stays bound to this very element, whereas a locator would quietly find a new field in
  // its place.
  const own = await here.field.elementHandle();
  await there.finder.getByRole("tab", { name: "Finder" }).click();
  await there.rename("Notes.md", "Plan.md");
  await expect(here.finder.getByRole("tab", { name: "Plan.md" })).toBeVisible();
  await expect(here.finder.getByRole("tab", { name: "Notes.md" })).toHaveCount(0);
  // In the very same field: one that came anew would miss what is typed meanwhile.
  expect(await own.evaluate((element) => document.activeElement === element)).toBe(true);
  await maya.page.keyboard.type(" and on");
  await expect(here.field).toHaveValue("# Maya goes on and on");
  await here.field.press("Meta+S");
  await expect(here.finder.getByRole("heading", { name: "Maya goes on and on" })).toBeVisible();
  await expect(there.item("Plan.md")).toBeVisible();
  await expect(there.item("Notes.md")).toHaveCount(0);

  // The text that shows can be changed at once, however slow the line is.
  maya.cloud.setFaults({ "FileService/OpenRead": { held: true } });
  await here.finder.getByRole("button", { name: "Edit" }).click();
  await here.field.fill("# Maya gives up");
  maya.cloud.setFaults({});

  // Whoever discards it is rid of it, whatever it is called by then.
  await here.finder.getByRole("button", { name: "Close Plan.md, not saved" }).click();
  await there.rename("Plan.md", "Schedule.md");
  const question = maya.page.getByRole("dialog", { name: "Discard your changes to Schedule.md?" });
  await question.getByRole("button", { name: "Discard" }).click();
  await expect(here.finder.getByRole("tab", { name: "Schedule.md" })).toHaveCount(0);
  // Opened anew, the file shows what was last saved, not the discarded "Maya gives up".
  await here.item("Schedule.md").dblclick();
  await expect(here.finder.getByRole("heading", { name: "Maya goes on and on" })).toBeVisible();
});

// Each person adds four paragraphs to the end of the same file at the same time, so saves keep
// colliding, and one of them also loses answers. A save may therefore have worked without the app
// knowing it.
test("two people write in one document at once, over a line that loses answers, and every paragraph stays", async () => {
  const maya = await launch({ signedInAs: mayaAddress, relayed: true });
  const jonas = await launch({ signedInAs: "jonas@tidewater.example", service: maya.cloud });
  await maya.page.getByText("Tidewater Studio").click();
  const here = await openSpaceFiles(maya.page);
  await here.upload({ "Notes.md": "# Notes" });
  const there = await openSpaceFiles(jonas.page);
  const write = async ({ finder, item, field }: typeof here, name: string) => {
    const edit = finder.getByRole("button", { name: "Edit" });
    const reload = finder.getByRole("button", { name: "Reload" });
    await item("Notes.md").dblclick();
    for (const number of [1, 2, 3, 4]) {
      // Rounds 1 and 3 lose one answer, rounds 2 and 4 lose six. Only the first person's app runs
      // through the relay.
      if (name === "Maya") maya.relay!.break("FileService/ApplyEdits", "answer lost", number % 2 ? 1 : 6);
      await edit.click();
      await field.press(endOfText);
      await field.pressSequentially(`\n\n${name} ${number}.`);
      await field.press("Meta+S");
      // A save ends in one of two ways: the Edit button is back, or a reload is asked for.
      await expect(edit.or(reload)).toBeVisible();
      // One reload isn't always enough, because the other person may save again before this one
      // does.
      while (await reload.isVisible()) {
        await reload.click();
        await expect(finder).toContainText("Reloaded. Your edits are kept.");
        // What was saved although its answer got lost has nothing left to save.
        await finder.getByRole("button", { name: /^(Save|Done)$/ }).click();
        await expect(edit.or(reload)).toBeVisible();
      }
    }
  };
  await Promise.all([write(here, "Maya"), write(there, "Jonas")]);
  // The count has to be exactly one: none would be a lost paragraph, two a save that was repeated
  // after its answer got lost.
  for (const { finder } of [here, there])
    for (const name of ["Maya", "Jonas"])
      for (const number of [1, 2, 3, 4])
        await expect(finder.getByText(`${name} ${number}.`, { exact: true })).toHaveCount(1);
});

// The second person only watches the chat while the first talks to the agent. Neither a new result
// nor a question may take the focus from the file.
test("whoever writes into a file goes on writing, whatever the agent brings or asks meanwhile", async () => {
  const maya = await launch({ signedInAs: mayaAddress });
  const jonas = await launch({ signedInAs: "jonas@tidewater.example", service: maya.cloud });
  await maya.page.getByText("Tidewater Studio").click();
  const here = await openSpaceFiles(maya.page);
  await here.upload({ "Notes.md": "One" });
  const { edit, field } = await openSpaceFiles(jonas.page);
  await edit("Notes.md");
  await field.press(endOfText);

  await say(maya.page, "Write a brief");
  await expect(jonas.page.getByRole("main").getByRole("button", { name: /^Film brief/ })).toBeVisible();
  // Typed at the page and not into the field, which would focus it first and hide that the focus
  // had moved.
  await jonas.page.keyboard.type(", two");
  await expect(field).toHaveValue("One, two");

  // A narrow window has room for the file or for the question.
  await jonas.page.setViewportSize({ width: 900, height: 800 });
  await say(maya.page, "Make three posters");
  // Attached is enough here, since the narrow window may keep the question out of sight behind the
  // file.
  await expect(jonas.page.getByText("Make 3 images for Three posters?")).toBeAttached();
  await jonas.page.keyboard.type(", three");
  await expect(field).toHaveValue("One, two, three");
});

// Renames a folder or file from the second app while the first is in the middle of something with
// it: an upload, an unsaved edit, a move, a quick look and a note. Each has to end up under the
// new name.
test("all that people put into a folder lies in it, though somebody renames it meanwhile", async () => {
  const maya = await launch({ signedInAs: mayaAddress, relayed: true });
  const jonas = await launch({ signedInAs: "jonas@tidewater.example", service: maya.cloud });
  const { cloud } = maya.cloud;
  const repository = cloud.state.repositories.find(({ kind }) => kind === "space")!;
  const { id: personId } = cloud.state.people[0]!;
  putFile(cloud, repository, "Film/Notes.md", Buffer.from("# Notes"), { personId });
  await maya.page.getByText("Tidewater Studio").click();
  const here = await openSpaceFiles(maya.page);
  const there = await openSpaceFiles(jonas.page);
  await here.item("Film").dblclick();
  await here.edit("Notes.md");
  // Left unsaved on purpose: it's saved only after its folder has been renamed.
  await here.field.fill("# Maya’s notes");
  await here.finder.getByRole("tab", { name: "Finder" }).click();

  const names = ["1.txt", "2.txt", "3.txt", "4.txt"];
  // One delayed answer for each of the four files, which leaves time for the rename to come in
  // between.
  maya.relay!.break("FileService/ApplyEdits", "late", names.length);
  // Each file holds its own name as text, as in { "1.txt": "1.txt" }.
  await here.upload(Object.fromEntries(names.map((name) => [name, name])));
  await expect(here.item("1.txt")).toBeVisible();
  await there.rename("Film", "Movie");
  await there.item("Movie").dblclick();
  for (const { item } of [here, there]) for (const name of names) await expect(item(name)).toBeVisible();
  await here.finder.getByRole("tab", { name: "Notes.md" }).click();
  // The tab was opened under Film, so this save has to find its way to Movie. Saved under the old
  // path, it could bring Film back, which the count of zero below rules out.
  await here.field.press("Meta+S");
  await there.item("Notes.md").dblclick();
  await expect(there.finder.getByRole("heading", { name: "Maya’s notes" })).toBeVisible();
  await there.finder.getByRole("tab", { name: "Finder" }).click();
  // The first button of the path leads to the top folder, where the renamed folder itself is
  // listed.
  await there.finder.getByRole("navigation", { name: "Folder path" }).getByRole("button").first().click();
  await expect(there.item("Movie")).toBeVisible();
  await expect(there.item("Film")).toHaveCount(0);

  // A folder that was chosen stays chosen when it gets another name, and a quick look follows its file.
  putFile(cloud, repository, "Plan.md", Buffer.from("# Plan"), { personId });
  const { finder, item } = here;
  await finder.getByRole("tab", { name: "Finder" }).click();
  await finder.getByRole("navigation", { name: "Folder path" }).getByRole("button").first().click();
  await item("Plan.md").click({ button: "right" });
  await maya.page.getByRole("menuitem", { name: "Move to…" }).click();
  // Has no name on purpose: the same locator later finds the quick look and the notes, whichever
  // dialog is open then.
  const dialog = maya.page.getByRole("dialog");
  await dialog.getByRole("button", { name: "Movie", exact: true }).click();
  // Renamed after it was chosen and before the move, so the button has to offer the new name and
  // the file has to arrive there.
  await there.rename("Movie", "Cinema");
  await dialog.getByRole("button", { name: "Move to Cinema" }).click();
  await there.item("Cinema").dblclick();
  await expect(there.item("Plan.md")).toBeVisible();
  await item("Cinema").dblclick();
  await item("Plan.md").click();
  await maya.page.keyboard.press("Space");
  await expect(dialog.getByRole("heading", { name: "Plan", exact: true })).toBeVisible();
  // The quick look is already open, and has to take the new name without being closed.
  await there.rename("Plan.md", "Schedule.md");
  await expect(maya.page.getByRole("dialog", { name: "Schedule.md" })).toBeVisible();
  await maya.page.keyboard.press("Escape");

  // Whoever writes a note on a file that gets another name goes on writing it, not the message.
  putFile(cloud, repository, "Cinema/Cup.webp", readFileSync(cups), { personId });
  await item("Cup.webp").dblclick();
  await finder.getByRole("button", { name: "Add to chat" }).click();
  await press(maya.page.getByRole("button", { name: "Add notes to Cup.webp" }), "Enter");
  const pin = dialog.getByRole("button", { name: "Pin a note on the picture" });
  // Until the pin can be reached by Tab, the key press below would go past it.
  await expect(pin).toHaveAttribute("tabindex", "0");
  await maya.page.keyboard.press("Tab");
  await expect(pin).toBeFocused();
  await maya.page.keyboard.press("Enter");
  const note = maya.page.getByRole("textbox", { name: "Note", exact: true });
  await expect(note).toBeFocused();
  await maya.page.keyboard.type("Turn it");
  // The note is half written at this point. The rest is typed without touching the field again, so
  // "Turn it left" appears only if the field kept both its text and the focus.
  await there.rename("Cup.webp", "Bowl.webp");
  await expect(maya.page.getByRole("dialog", { name: "Notes on Bowl.webp" })).toBeVisible();
  await maya.page.keyboard.type(" left");
  await expect(note).toHaveValue("Turn it left");
});
