import { launch } from "~/e2e/launch.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 12;
const frames = 40;
/** Three rows a frame are a quick turn of the wheel. */
const quickPx = 72;

export default {
  name: "a frame of scrolling through a sheet of 5,000 rows",
  floor: "a frame that shows no new rows",
  most: 2,
  measure: async () => {
    const { page, close } = await launch({ signedInAs: "maya@tidewater.example" });
    try {
      await page.getByText("Tidewater Studio").click();
      await page.getByRole("button", { name: "Finder", exact: true }).click();
      for (const name of ["Zumo", "Kiln & Co", "Papers", "Production ledger.xlsx"])
        await page.getByRole("button", { name: `Select ${name}`, exact: true }).dblclick();
      const grid = page.getByRole("grid");
      const time = (px: number) =>
        grid.evaluate(
          async (element, [count, step]) => {
            const times: number[] = [];
            for (let frame = 0; frame < count; frame++) {
              await new Promise((resolve) => requestAnimationFrame(resolve));
              const start = performance.now();
              element.scrollTop += frame % 2 && step === 1 ? -1 : step;
              // Answers once the frame has been drawn.
              await new Promise<void>((resolve) => {
                requestAnimationFrame(() => {
                  const { port1, port2 } = new MessageChannel();
                  port1.addEventListener("message", () => resolve(), { once: true });
                  port1.start();
                  port2.postMessage(undefined);
                });
              });
              times.push(performance.now() - start);
            }
            return times.toSorted((one, other) => one - other)[Math.floor(count / 2)]!;
          },
          [frames, px] as const,
        );
      await time(quickPx);
      return await leastInTurns(
        runs,
        () => time(quickPx),
        () => time(1),
      );
    } finally {
      await close();
    }
  },
} satisfies Benchmark;
