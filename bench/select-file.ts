import type { Page } from "@playwright/test";
import { launch, type Launched } from "~/e2e/launch.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { commit, fileId } from "~/stand-ins/cloud/files/repositories.ts";
import { treeAt } from "~/stand-ins/cloud/files/tree.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const files = 7000;
const runs = 30;

export default {
  name: `A file selected among ${files}, with the folders beside them`,
  floor: "without the folders",
  most: 1.5,
  measure: async () => {
    const zumo = await launch({ signedInAs: samplePeople[1].email });
    try {
      fillFolder(zumo);
      const { page } = zumo;
      await page.getByRole("button", { name: "Finder", exact: true }).click();
      const finder = page.getByRole("region", { name: "Finder" });
      await finder.getByRole("button", { name: "Select Shared", exact: true }).dblclick();
      await finder.getByRole("button", { name: "Select Takes", exact: true }).dblclick();
      await finder.getByRole("button", { name: "Expand", exact: true }).click();
      const tree = finder.getByRole("tree");
      await tree.getByRole("treeitem", { name: "Takes" }).press("ArrowRight");
      await page.waitForFunction(() => {
        const buttons = [...document.querySelectorAll("button")];
        const more = buttons.find(({ textContent }) => textContent === "Load more files");
        more?.click();
        return !more;
      });
      await finder.getByRole("button", { name: "Select Take 1.txt", exact: true }).click();
      const showFolders = (shown: boolean) =>
        finder.getByRole("button", { name: shown ? "Show folders" : "Hide folders" }).click();
      return await leastInTurns(
        runs,
        async () => {
          await showFolders(true);
          return selectNext(page);
        },
        async () => {
          await showFolders(false);
          return selectNext(page);
        },
      );
    } finally {
      await zumo.close();
    }
  },
} satisfies Benchmark;

/** One change of the organization's shared files, as a large upload would leave them. */
function fillFolder({ cloud: { cloud } }: Launched): void {
  const { people, repositories } = cloud.state;
  const personId = people[0]!.id;
  const shared = repositories.find(({ kind }) => kind === "library")!;
  putFile(cloud, shared, "Takes/Take.txt", Buffer.from("Cut"), { personId });
  const take = [...treeAt(shared).values()].find(({ name }) => name === "Take.txt")!;
  const others = Array.from({ length: files - 1 }, (_, index) => {
    const id = fileId();
    return [id, { ...take, id, name: `Take ${index + 1}.txt` }] as const;
  });
  commit(cloud, shared, personId, "Upload takes", Object.fromEntries(others));
}

/** How long the page's own thread works for one press, up to where everything stands. */
function selectNext(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const rows = [...document.querySelectorAll<HTMLElement>('[aria-label^="Select Take "]')];
    const next = rows.find((row) => row.getAttribute("aria-pressed") === "false")!;
    const startedAt = performance.now();
    next.click();
    await Promise.resolve();
    document.body.getBoundingClientRect();
    const ms = performance.now() - startedAt;
    if (next.getAttribute("aria-pressed") !== "true") throw new Error("The file wasn’t selected.");
    return ms;
  });
}
