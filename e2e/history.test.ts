import { expect, type Page } from "@playwright/test";
import { launch, test } from "./launch.ts";
import { openFinder } from "./open-files.ts";

const plan = "Plan.txt";

test("what two people save at once is all kept, and either of them settles it", async () => {
  const first = await launch({ signedInAs: "maya@tidewater.example" });
  const second = await launch({ signedInAs: "jonas@tidewater.example", service: first.cloud });
  await first.page.getByText("Tidewater Studio").click();
  const [maya, jonas] = [await openSpaceFiles(first.page), await openSpaceFiles(second.page)];
  await maya.save("Shoot on Monday.");
  await expect(jonas.item(plan)).toBeVisible();

  await maya.saveDuring("Shoot on Sunday.", () => jonas.save("Shoot on Tuesday."));
  await expect(maya.finder).toContainText(`${plan} changed while it uploaded; both versions are kept`);
  await jonas.openDetails();
  await jonas.finder.getByRole("button", { name: /^Keep both/ }).click();
  await expect(jonas.finder).toContainText("Resolved · Kept both versions");
  await expect(maya.item("Plan (conflict 1).txt")).toBeVisible();

  await jonas.showFiles();
  await jonas.saveDuring("Shoot on Thursday.", () => maya.save("Shoot on Friday."));
  await expect(jonas.finder).toContainText(`${plan} changed while it uploaded; both versions are kept`);
  await maya.openDetails();
  await expect(maya.finder).toContainText("Shoot on Friday.");
  await maya.finder.getByRole("button", { name: /^Keep this version.*\d [AP]M$/ }).click();
  await expect(maya.finder).toContainText("Resolved · Kept the chosen version");

  // What gave way can be had back.
  const versions = maya.finder.getByRole("region", { name: "Version history" }).getByRole("listitem");
  const friday = versions.filter({ hasText: `Upload ${plan}` }).first();
  await friday.getByRole("button", { name: "Open" }).click();
  await expect.poll(first.opened).toHaveLength(1);
  const [address = ""] = await first.opened();
  expect(await (await fetch(address)).text()).toBe("Shoot on Friday.");
  await friday.getByRole("button", { name: "Restore this version" }).click();
  await expect(friday.getByRole("button", { name: "Restore", exact: true })).toBeFocused();
  await maya.finder.page().keyboard.press("Enter");
  await expect(versions.first()).toContainText(`Restore /${plan}`);
  await expect(maya.finder).toContainText("Shoot on Friday.");
});

/** The files of a Space in which the sample people work together. */
async function openSpaceFiles(page: Page) {
  const { finder, item } = await openFinder(page);
  await item("Space Kiln & Co").dblclick();
  await expect(finder.getByText("A place for your work")).toBeVisible();
  const upload = (text: string) =>
    finder.getByLabel("Choose files to upload").evaluate(
      (field: HTMLInputElement, [name, content]) => {
        const chosen = new DataTransfer();
        chosen.items.add(new File([content], name, { type: "text/plain" }));
        field.files = chosen.files;
        field.dispatchEvent(new Event("change", { bubbles: true }));
      },
      [plan, text] as const,
    );
  const isSaved = () => expect(finder.getByRole("button", { name: "Add files" })).toBeEnabled();
  return {
    finder,
    item,
    async save(text: string) {
      await upload(text);
      await isSaved();
    },
    /** Holds the upload until somebody else has saved. */
    async saveDuring(text: string, saveElsewhere: () => Promise<void>) {
      await page.evaluate(() => {
        const send = window.fetch;
        window.fetch = async (...request) => {
          if (request[1]?.method === "PUT") {
            window.fetch = send;
            await new Promise((goOn) => Object.assign(window, { goOn }));
          }
          return send(...request);
        };
      });
      await upload(text);
      const goOn = await page.waitForFunction(() => (window as { goOn?: () => void }).goOn);
      await saveElsewhere();
      await goOn.evaluate((go) => go!());
      await isSaved();
    },
    showFiles: () => finder.getByRole("tab", { name: "Finder" }).click(),
    async openDetails() {
      await expect(item(plan)).toContainText("Conflict");
      await item(plan).dblclick();
      await finder.getByRole("button", { name: "Show info" }).click();
    },
  };
}
