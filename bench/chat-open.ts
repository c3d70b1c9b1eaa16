/*
 * Opens a chat of 100,000 messages and one of 1,000 by turns and compares the quickest openings.
 * Each chat has an app of its own, filled once and then reloaded for each run. The time lies
 * between two marks that the page sets itself, so what happens before the first isn't counted.
 */
import { launch, type Launched } from "~/e2e/launch.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const few = 1000;
const many = 100_000;
const runs = 12;

export default {
  name: `A chat of ${many} messages opened`,
  floor: `one of ${few}`,
  most: 1.2,
  measure: async () => {
    const [long, short] = [await chatOf(many), await chatOf(few)];
    try {
      return await leastInTurns(
        runs,
        () => open(long),
        () => open(short),
      );
    } finally {
      await long.close();
      await short.close();
    }
  },
} satisfies Benchmark;

async function chatOf(messages: number): Promise<Launched> {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  await zumo.page.getByText("Tidewater Studio").click();
  await zumo.page.getByRole("textbox", { name: "Instruction for Zumo" }).waitFor();
  await fetch(`${zumo.cloud.origin}/dev/sessions`, { method: "POST", body: JSON.stringify({ messages }) });
  return zumo;
}

/** From the moment its screen comes up until its messages can be read. */
async function open(zumo: Launched): Promise<number> {
  await zumo.reload();
  // Relies on the reload giving a new document with no marks yet: one left from the run before
  // would end the wait at once. By the time this mark exists, the one for the opening must exist
  // too.
  await zumo.page.waitForFunction(() => performance.getEntriesByName("chat:shown").length > 0);
  return zumo.page.evaluate(() => {
    const [opened, shown] = ["chat:opened", "chat:shown"].map(
      (name) => performance.getEntriesByName(name)[0]!.startTime,
    );
    return shown! - opened!;
  });
}
