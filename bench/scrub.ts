import { type Locator, type Page } from "@playwright/test";
import { launch } from "~/e2e/launch.ts";
import { field, say } from "~/e2e/open-chat.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 6;
const moves = 60;

export default {
  name: "A frame while a motion piece’s slider is dragged",
  floor: "while the pointer moves there without a press",
  most: 1.3,
  measure: async () => {
    const zumo = await launch({ signedInAs: samplePeople[1].email });
    const { page } = zumo;
    try {
      await field(page).waitFor();
      await say(page, "Make a motion teaser");
      const piece = page.getByRole("group", { name: "Launch teaser" });
      const slider = piece.getByRole("slider", { name: "Time" });
      await slider.click({ trial: true, timeout: 120_000 });
      return await leastInTurns(
        runs,
        () => frameWhileMoving(page, slider, true),
        () => frameWhileMoving(page, slider, false),
      );
    } finally {
      await zumo.close();
    }
  },
} satisfies Benchmark;

/** How long a frame takes on average while the pointer goes along the slider and back. */
async function frameWhileMoving(page: Page, slider: Locator, isHeld: boolean): Promise<number> {
  const { x, y, width, height } = (await slider.boundingBox())!;
  await page.mouse.move(x + width / 4, y + height / 2);
  if (isHeld) await page.mouse.down();
  const frames = await page.evaluateHandle(() => {
    const times: number[] = [];
    const note = (at: number): void => {
      times.push(at);
      requestAnimationFrame(note);
    };
    requestAnimationFrame(note);
    return times;
  });
  for (let move = 1; move <= moves; move++)
    await page.mouse.move(x + width * (0.25 + (0.5 * move) / moves), y + height / 2);
  const times = await frames.jsonValue();
  if (isHeld) await page.mouse.up();
  return (times.at(-1)! - times[0]!) / (times.length - 1);
}
