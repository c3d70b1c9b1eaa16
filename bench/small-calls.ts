import { inApp, takePorts, timeMessages } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const count = 10_000;
const message = { type: "call", procedure: "/zumo.desktop.v1.AppInfoService/GetAppInfo", input: {} };

export default {
  name: `${count} small calls from the page to the engine, one after another`,
  floor: "as many messages to and fro inside the page",
  measure: () =>
    inApp(async ({ page }) => {
      await takePorts(page, () => page.evaluate(() => window.zumoDesktop?.connectEngine()));
      await page.evaluate(() => globalThis.benchPorts.engine.postMessage({ type: "hello", version: 1 }));
      return {
        ms: await timeMessages(page, "engine", { message, count }),
        floorMs: await timeMessages(page, "own", { message, count }),
      };
    }),
} satisfies Benchmark;
