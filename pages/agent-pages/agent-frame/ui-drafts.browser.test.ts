import { expect, test } from "vitest";
import { keepOnDisk } from "~/pages/base/kept-on-disk.ts";
import { localKeys } from "~/pages/base/storage-keys.ts";

test("what was entered in a page comes back after a crash, and takes the place of nothing newer", async () => {
  const draft = (name: string, at: number) => JSON.stringify({ value: { name }, at, sent: 0 });
  const [brief, plan, order] = ["brief", "plan", "order"].map(
    (name) => `${localKeys.uiDraft}${crypto.randomUUID()}.${name}.html`,
  ) as [string, string, string];
  keepOnDisk("ui-draft", () => {})(
    [brief, draft("Kiln", 2)],
    [plan, draft("Kiln & Co", 2)],
    [order, draft("Cups", 2)],
  );
  localStorage.setItem(plan, draft("Kiln", 1));
  localStorage.setItem(order, draft("Cups and bowls", 3));

  const { readUiDraft } = await import("./ui-drafts.ts");
  const names = () => [brief, plan, order].map((key) => readUiDraft(key)?.value);
  await expect.poll(names).toEqual([{ name: "Kiln" }, { name: "Kiln & Co" }, { name: "Cups and bowls" }]);
});
