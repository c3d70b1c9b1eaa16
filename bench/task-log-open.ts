import { launch, type Launched } from "~/e2e/launch.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const few = 20;
const many = 10_000;
const runs = 15;

export default {
  name: `A task log of ${many} messages opened`,
  floor: `one of ${few}`,
  most: 1.5,
  measure: async () => {
    const zumo = await launch({ signedInAs: "maya@tidewater.example" });
    try {
      await zumo.page.getByText("Tidewater Studio").click();
      await zumo.page.getByRole("textbox", { name: "Instruction for Zumo" }).waitFor();
      await fill(zumo, { sessions: 2 });
      const [short, long] = [
        await fill(zumo, { task: "Take 1", messages: few }),
        await fill(zumo, { task: "Take 2", messages: many }),
      ];
      return await leastInTurns(
        runs,
        () => open(zumo, long),
        () => open(zumo, short),
      );
    } finally {
      await zumo.close();
    }
  },
} satisfies Benchmark;

async function fill({ cloud }: Launched, load: object): Promise<string> {
  const answer = await fetch(`${cloud.origin}/dev/sessions`, { method: "POST", body: JSON.stringify(load) });
  return ((await answer.json()) as { readonly sessionId: string }).sessionId;
}

/** From the start of the page until the log's last lines were painted. */
async function open(zumo: Launched, sessionId: string): Promise<number> {
  const { page } = zumo;
  await page.evaluate((address) => history.replaceState({}, "", address), `/sessions/${sessionId}?log=true`);
  await zumo.reload();
  return page.evaluate(async () => {
    const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));
    while (!performance.getEntriesByName("chat:shown").length) await frame();
    await frame();
    await frame();
    return performance.now();
  });
}
