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
  await finder.getByRole("navigation").getByRole("button", { name: "Zumo" }).click();
  await expect(item("Glazes")).toBeVisible();
  await item("Kiln & Co").dblclick();
  await expect(item("Brief.md")).toBeVisible();
  await say(page, "Make three posters");
  await page.getByRole("button", { name: "Allow" }).click({ timeout: 20_000 });
  await item("Posters").dblclick({ timeout: 30_000 });
  await expect(item("Morning light.png")).toBeVisible();
});
