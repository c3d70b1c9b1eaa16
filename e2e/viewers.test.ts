import { expect } from "@playwright/test";
import { test } from "./launch.ts";
import { openChat } from "./open-chat.ts";
import { openFinder } from "./open-files.ts";

test("a workbook and a 3D model open beside the chat", async () => {
  const { page } = await openChat();
  const { finder, item } = await openFinder(page);
  for (const name of ["Zumo", "Kiln & Co", "Papers", "Production ledger.xlsx"]) await item(name).dblclick();

  // Hidden columns, merged cells and formats of the file's own
  const cell = (name: string) => finder.getByRole("gridcell", { name, exact: true });
  const place = finder.getByRole("textbox", { name: "Cell or range" });
  await expect(cell("2024-01-01").first()).toBeVisible();
  await expect(finder.getByRole("columnheader", { name: "C", exact: true })).toHaveCount(0);
  await expect(place).toHaveValue("A1:N1");
  await place.fill("Summary!B3:B5");
  await page.keyboard.press("Enter");
  await expect(cell("€68,581.30")).toBeVisible();
  await expect(finder.getByText("Sum: 2,262,676.3")).toBeVisible();
  await page.keyboard.press("Meta+C");
  await expect(page.getByText("Copied 3 cells")).toBeVisible();

  await finder.getByRole("tab", { name: "Finder" }).click();
  await finder.getByRole("navigation", { name: "Folder path" }).getByRole("button", { name: "Kiln" }).click();
  await item("Models").dblclick();
  await item("Cup carousel.glb").dblclick();
  await expect(finder.getByRole("img", { name: /^3D model\./ })).toBeVisible();
  await finder.getByRole("button", { name: "Reset view" }).click();
  await expect(finder.getByText("View reset")).toBeAttached();
});
