import { expect, type Page } from "@playwright/test";

/** A Space’s files, beside its chat. */
export async function openSpaceFiles(page: Page) {
  await page.getByRole("link", { name: /^Kiln & Co/ }).click();
  await expect(page.getByRole("region", { name: "Chat with Zumo in Kiln & Co" })).toBeVisible();
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  return filesOf(page);
}

/** The Finder and its files, to be looked at and edited. */
export function filesOf(page: Page) {
  const finder = page.getByRole("region", { name: "Finder" });
  const item = (name: string) => finder.getByRole("button", { name: `Select ${name}`, exact: true });
  return {
    finder,
    item,
    field: finder.getByRole("textbox", { name: "Document contents" }),
    edit: async (name: string): Promise<void> => {
      await item(name).dblclick();
      await finder.getByRole("button", { name: "Edit" }).click();
    },
  };
}
