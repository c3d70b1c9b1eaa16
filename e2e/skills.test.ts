/*
 * Follows a skill through its life in the app: made from a folder in the Finder or imported from
 * an archive, renamed, opened and tried in a chat. Both tests check the same rule for names, which
 * turns what a person types into a short form that has to be unique. The archive is built in
 * memory and imported twice, so that the second import meets the first.
 */
import { expect } from "@playwright/test";
import { strToU8, zipSync } from "fflate";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { launch, test } from "./launch.ts";
import { openChat } from "./open-chat.ts";
import { openFinder } from "./open-files.ts";
import { press } from "./press.ts";

/**
 * The name within SKILL.md is "old", yet the tests expect /shot-names, so that inner name must not
 * win. The script is there to be left out, and the description has two sentences so that the first
 * can be told from the whole.
 */
const skill = {
  name: "Shot Names.zip",
  mimeType: "application/zip",
  buffer: Buffer.from(
    zipSync({
      "shot-names/SKILL.md": strToU8(
        "---\nname: old\ndescription: Names shots. Always.\n---\n\n# Shot names\n\nBegin with the **scene**.\n",
      ),
      "shot-names/examples/first.txt": strToU8("01-kiln"),
      "shot-names/rename.sh": strToU8("rm -rf /"),
    }),
  ),
};

test("a folder becomes a skill, under a name that chats find it by", async () => {
  const { page } = await openChat();
  const { finder, item } = await openFinder(page);
  await item("Zumo").dblclick();
  await item("Skills").dblclick();
  await finder.getByRole("button", { name: "Add files" }).click();
  await page.getByRole("menuitem", { name: "New folder" }).click();
  // Serves for the new folder and later for renaming, as the locator finds whichever such field is
  // there at the time.
  const name = page.getByRole("textbox", { name: "Name" });
  await name.fill("glazing");
  await press(name, "Enter");
  await item("glazing").click();
  await finder.getByRole("button", { name: "More for /glazing" }).click();
  await page.getByRole("menuitem", { name: "Rename" }).click();
  // The name is compared in its short form: "Frame Notes" becomes frame-notes, which is taken.
  // "Ash Glaze!" becomes ash-glaze, with small letters, a dash for the space and no exclamation
  // mark.
  await name.fill("Frame Notes");
  await expect(page.getByText("There’s already a skill called frame-notes.")).toBeVisible();
  await name.fill("Ash Glaze!");
  await page.getByRole("button", { name: "Save" }).click();
  await expect(finder.getByRole("heading", { name: "/ash-glaze" })).toBeVisible();
  await finder.getByRole("button", { name: "Add instructions" }).click();
  await expect(finder.getByRole("tab", { name: "SKILL.md" })).toHaveAttribute("aria-selected", "true");
  await expect(finder).toContainText("Write the steps Zumo should follow.");

  // Nobody brings a skill back as an empty one that a colleague has deleted.
  const address = `/settings/workspaces/${sampleWorkspaces[0].id}/skills?place=own&skill=salt-glaze`;
  await page.evaluate((next) => void (location.href = next), address);
  await expect(page.getByRole("dialog")).toContainText("This skill is no longer here.");
  // A skill that is merely empty offers this button, as seen above, so its absence is what tells a
  // deleted skill from an empty one.
  await expect(page.getByRole("button", { name: "Add instructions" })).toHaveCount(0);
});

test("a person imports a skill, imports it again under another name, renames that, opens it and tries it", async () => {
  const { page } = await launch({ signedInAs: "maya@tidewater.example" });
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Skills" }).click();
  // Hands the file straight to the input, so no file dialog of the system has to be worked. The
  // accept attribute is part of the selector to tell this input from others that take files.
  const importSkill = async () => {
    await page.getByRole("button", { name: "New skill" }).click();
    await page.getByRole("menuitem", { name: "Import…" }).click();
    await page.locator("input[type=file][accept]").setInputFiles(skill);
  };
  const dialog = page.getByRole("dialog");

  await importSkill();
  await expect(dialog).toContainText("Left out, as a skill can’t bring code: rename.sh.");
  await dialog.getByRole("button", { name: "View details" }).click();
  // The source has asterisks around "scene". They are gone here because the text is shown as
  // rendered Markdown.
  await expect(dialog.getByText("Begin with the scene.")).toBeVisible();
  // Needs an element that holds just the first sentence, without the "Always." that follows it in
  // the file.
  await expect(dialog.getByText("Names shots.", { exact: true })).toBeVisible();
  await dialog.getByRole("button", { name: "Close" }).click();

  await importSkill();
  await expect(dialog).toContainText("You already have /shot-names");
  // Keeping both leaves the first import as it is and gives the second the name shot-names-2.
  await dialog.getByRole("button", { name: "Keep both" }).click();
  await dialog.getByRole("button", { name: "View details" }).click();

  await page.getByRole("button", { name: "More for /shot-names-2" }).click();
  await page.getByRole("menuitem", { name: "Rename" }).click();
  // In its short form this is the name of the first import, so it is refused. "Takes!" becomes
  // takes, which is free.
  await page.getByRole("textbox", { name: "Name" }).fill("Shot Names");
  await expect(page.getByText("There’s already a skill called shot-names.")).toBeVisible();
  await page.getByRole("textbox", { name: "Name" }).fill("Takes!");
  await page.getByRole("button", { name: "Save" }).click();
  await expect(page.getByRole("button", { name: "More for /takes" })).toBeVisible();
  // The details that were open during the renaming now go by the new name, and have to be closed
  // before the list behind them can be used.
  await page
    .getByRole("dialog", { name: "takes", exact: true })
    .getByRole("button", { name: "Close" })
    .click();
  await expect(page.getByRole("button", { name: /^shot-names-2\./ })).toBeHidden();
  await page.getByRole("button", { name: /^takes\. View details/ }).click();
  await page.getByRole("button", { name: "More for /takes" }).click();
  await page.getByRole("menuitem", { name: "Open" }).click();
  const panel = page.getByRole("region", { name: "Finder" });
  await expect(panel.getByRole("heading", { name: "/takes" })).toBeVisible();
  await panel.getByRole("button", { name: "Try skill" }).click();
  await expect(page.getByRole("textbox", { name: "Instruction for Zumo" })).toContainText("/takes");
});
