import { join } from "node:path";
import { chromium } from "@playwright/test";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { build, type Rolldown } from "vite";
import { browserLaunch } from "~/tests/browser-launch.ts";
import type { Benchmark } from "./run.ts";

const count = 1000;
const runs = 40;

export default {
  name: `${count} buttons drawn`,
  floor: "as many plain ones with the same classes",
  measure: async () => {
    const browser = await chromium.launch(browserLaunch);
    try {
      const page = await browser.newPage();
      const { script, styles } = await buildPage();
      await page.addStyleTag({ content: styles });
      await page.addScriptTag({ content: script, type: "module" });
      await page.waitForFunction(() => "drawButtons" in globalThis);
      const draw = (kind: "ours" | "plain") =>
        page.evaluate(([which, many]) => globalThis.drawButtons(which, many), [kind, count] as const);
      const plain: number[] = [];
      const ours: number[] = [];
      // By turns, so that what else the machine does slows both.
      for (let run = 0; run < runs; run++) {
        plain.push(await draw("plain"));
        ours.push(await draw("ours"));
      }
      // What else the machine does only ever adds.
      return { ms: Math.min(...ours), floorMs: Math.min(...plain) };
    } finally {
      await browser.close();
    }
  },
} satisfies Benchmark;

/** The buttons as they ship: without what React adds while developing. */
async function buildPage(): Promise<{ readonly script: string; readonly styles: string }> {
  // Loading this file has left the setting of a development build behind.
  process.env["NODE_ENV"] = "production";
  const built = (await build({
    configFile: false,
    logLevel: "warn",
    plugins: [react(), tailwindcss()],
    resolve: { tsconfigPaths: true },
    build: {
      write: false,
      rolldownOptions: { input: join(import.meta.dirname, "buttons-page.tsx") },
    },
  })) as Rolldown.RolldownOutput;
  const { output } = built;
  return {
    script: output.map((file) => (file.type === "chunk" ? file.code : "")).join("\n"),
    styles: output
      .map((file) => (file.type === "asset" && file.fileName.endsWith(".css") ? String(file.source) : ""))
      .join("\n"),
  };
}
