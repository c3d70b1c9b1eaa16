import { launch } from "~/e2e/launch.ts";
import type { Benchmark } from "./run.ts";

const few = 1000;
const many = 100_000;
const runs = 9;

export default {
  name: `A chat of ${many} messages opened`,
  floor: `one of ${few}`,
  most: 1.2,
  measure: async () => {
    const zumo = await launch({ signedInAs: "maya@tidewater.example" });
    const { page, cloud } = zumo;
    const fill = (messages: number) =>
      fetch(`${cloud.origin}/dev/sessions`, { method: "POST", body: JSON.stringify({ messages }) });
    /** From the moment its screen comes up until its messages can be read. */
    const open = async () => {
      const times: number[] = [];
      for (let run = 0; run < runs; run++) {
        await zumo.reload();
        await page.waitForFunction(() => performance.getEntriesByName("chat:shown").length > 0);
        times.push(
          await page.evaluate(() => {
            const [opened, shown] = ["chat:opened", "chat:shown"].map(
              (name) => performance.getEntriesByName(name)[0]!.startTime,
            );
            return shown! - opened!;
          }),
        );
      }
      // What else the machine does only ever adds.
      return Math.min(...times);
    };
    try {
      await page.getByText("Tidewater Studio").click();
      await page.getByRole("textbox", { name: "Instruction for Zumo" }).waitFor();
      await fill(few);
      const floorMs = await open();
      await fill(many - few);
      return { ms: await open(), floorMs };
    } finally {
      await zumo.close();
    }
  },
} satisfies Benchmark;
