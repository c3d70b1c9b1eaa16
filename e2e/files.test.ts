import { expect } from "@playwright/test";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";

test("files are put in order beside the chat, and show as soon as the agent has made them", async () => {
  const { page } = await openChat();
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  const finder = page.getByRole("region", { name: "Finder" });
  const item = (name: string) => finder.getByRole("button", { name: `Select ${name}`, exact: true });
  await item("Zumo").dblclick();
  await expect(item("Moodboard")).toBeVisible();

  await finder.getByRole("button", { name: "Add files" }).click();
  await page.getByRole("menuitem", { name: "New folder" }).click();
  await page.getByRole("textbox", { name: "Name" }).fill("Glazes");
  await page.keyboard.press("Enter");
  await item("Glazes").dblclick();
  await expect(finder.getByText("A place for your work")).toBeVisible();

  const dropped = await page.evaluateHandle(() => {
    const data = new DataTransfer();
    data.items.add(new File(["Ash, iron, patience."], "Recipe.txt", { type: "text/plain" }));
    return data;
  });
  const area = finder.getByText("A place for your work");
  await area.dispatchEvent("dragover", { dataTransfer: dropped });
  await area.dispatchEvent("drop", { dataTransfer: dropped });
  await item("Recipe.txt").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Rename…" }).click();
  await page.getByRole("textbox", { name: "Name" }).fill("Ash glaze.txt");
  await page.keyboard.press("Enter");
  await item("Ash glaze.txt").dblclick();
  await expect(finder).toContainText("Ash, iron, patience.");

  await finder.getByRole("tab", { name: "Finder" }).click();
  await finder.getByRole("navigation", { name: "Folder path" }).getByRole("button", { name: "Zumo" }).click();
  await expect(item("Glazes")).toBeVisible();
  await item("Kiln & Co").dblclick();
  await expect(item("Brief.md")).toBeVisible();
  await say(page, "Make three posters");
  await page.getByRole("button", { name: "Allow" }).click();
  await item("Posters").dblclick();
  await expect(item("Morning light.png")).toBeVisible();
});

test("a deleted folder comes back with what was in it", async () => {
  const { page } = await openChat();
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  const finder = page.getByRole("region", { name: "Finder" });
  const item = (name: string) => finder.getByRole("button", { name: `Select ${name}`, exact: true });
  await item("Zumo").dblclick();
  await item("Moodboard").click();
  await page.keyboard.press("Delete");
  await expect(page.getByRole("dialog")).toContainText("with the 4 items in it");
  await page.getByRole("button", { name: "Delete", exact: true }).click();
  await expect(item("Moodboard")).toHaveCount(0);

  await finder.getByRole("button", { name: "Finder options" }).click();
  await page.getByRole("menuitem", { name: "Recently deleted" }).click();
  const deleted = page.getByRole("dialog");
  await expect(deleted).toContainText("Folder · 4 items inside · in Zumo");
  await deleted.getByRole("button", { name: "Restore Moodboard" }).click();
  await expect(deleted).toContainText("Comes back where it was.");
  await deleted.getByRole("button", { name: "Restore Moodboard" }).click();
  await expect(deleted).toContainText("Back where it was.");
  await deleted.getByRole("button", { name: "Close" }).click();
  await item("Moodboard").dblclick();
  await expect(item("Dusk.webp")).toBeVisible();
});

test("the keys lead into folders, look at a file, and come back to it", async () => {
  const { page } = await openChat();
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  const finder = page.getByRole("region", { name: "Finder" });
  const item = (name: string) => finder.getByRole("button", { name: `Select ${name}`, exact: true });
  await item("Zumo").focus();
  await page.keyboard.press("Enter");
  await expect(item("Kiln & Co")).toBeVisible();
  await page.keyboard.press("ArrowDown");
  await expect(item("Kiln & Co")).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(item("Film")).toBeVisible();
  await page.keyboard.press("ArrowDown");
  await expect(item("Film")).toBeFocused();

  await item("Brief.md").focus();
  await page.keyboard.press("Space");
  await expect(page.getByRole("dialog")).toContainText("What they asked for");
  await page.keyboard.press("Escape");
  await expect(item("Brief.md")).toBeFocused();
});
