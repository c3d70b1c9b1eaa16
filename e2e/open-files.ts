import { expect, type Page } from "@playwright/test";
import { nodeAtPath, treeAt } from "~/stand-ins/cloud/files/tree.ts";
import type { RepositoryRecord } from "~/stand-ins/cloud/records.ts";
import type { Launched } from "./launch.ts";

/** A Space’s files, beside its chat. */
export async function openSpaceFiles(page: Page) {
  await page.getByRole("link", { name: /^Kiln & Co/ }).click();
  await expect(page.getByRole("region", { name: "Chat with Zumo in Kiln & Co" })).toBeVisible();
  return openFinder(page);
}

/** The Finder and its files, to be looked at and edited. */
export async function openFinder(page: Page) {
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  const finder = page.getByRole("region", { name: "Finder" });
  // The exact match matters: otherwise "Mood" would also find "Moodboard".
  const item = (name: string) => finder.getByRole("button", { name: `Select ${name}`, exact: true });
  return {
    finder,
    item,
    field: finder.getByRole("textbox", { name: "Document contents" }),
    /** Takes them as the picker gives them, which opens once there is a place for files. */
    upload: async (texts: Readonly<Record<string, string>>): Promise<void> => {
      await expect(finder.getByRole("button", { name: "Add files" })).toBeEnabled();
      await finder.getByLabel("Choose files to upload").setInputFiles(
        Object.entries(texts).map(([name, text]) => ({
          name,
          mimeType: "text/plain",
          buffer: Buffer.from(text),
        })),
      );
    },
    edit: async (name: string): Promise<void> => {
      await item(name).dblclick();
      await finder.getByRole("button", { name: "Edit" }).click();
    },
    rename: async (from: string, to: string): Promise<void> => {
      await item(from).click({ button: "right" });
      await page.getByRole("menuitem", { name: "Rename…" }).click();
      await page.getByRole("textbox", { name: "Name" }).fill(to);
      await page.keyboard.press("Enter");
    },
  };
}

/** The files of the person's own agent. */
export function ownFiles({ cloud }: Pick<Launched, "cloud">): RepositoryRecord {
  // The repository is known by an entry at its root, under either the longer or the shorter name.
  // When neither is there, the result is undefined despite its type.
  return cloud.cloud.state.repositories.find(
    (one) => nodeAtPath(treeAt(one), one.rootId, "Moodboard") ?? nodeAtPath(treeAt(one), one.rootId, "Mood"),
  )!;
}
