import type { ElectronApplication, Page } from "@playwright/test";
import { launch } from "~/e2e/launch.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import { blankWindow } from "./blank-window.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 8;

export default {
  name: "Process start to the open chat, signed in",
  floor: "to a blank window of the same framework",
  most: 1.5,
  measure: async () => {
    // In a single organization: who is in several is asked at every start which one to open.
    const zumo = await launch({ signedInAs: samplePeople[1].email });
    const blank = blankWindow();
    try {
      await zumo.page.getByRole("textbox", { name: "Instruction for Zumo" }).waitFor();
      return await leastInTurns(
        runs,
        async () => {
          await zumo.restart();
          return sinceStart(zumo, "chat:shown");
        },
        async () => sinceStart(await blank.restart(), "first-paint"),
      );
    } finally {
      await blank.close();
      await zumo.close();
    }
  },
} satisfies Benchmark;

interface Started {
  readonly app: ElectronApplication;
  readonly page: Page;
}

/** From the start of the main process to something that the page notes. */
async function sinceStart({ app, page }: Started, noted: string): Promise<number> {
  const startedAt = await app.evaluate(() => performance.timeOrigin);
  await page.waitForFunction((name) => performance.getEntriesByName(name).length > 0, noted);
  const notedAt = await page.evaluate(
    (name) => performance.timeOrigin + performance.getEntriesByName(name)[0]!.startTime,
    noted,
  );
  return notedAt - startedAt;
}
