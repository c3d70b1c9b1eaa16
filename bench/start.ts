import { spawn } from "node:child_process";
import { once } from "node:events";
import { createInterface } from "node:readline";
import { setTimeout } from "node:timers/promises";
import { chromium } from "@playwright/test";
import { executablePath, launch, type Program } from "~/e2e/launch.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import { blankWindow } from "./blank-window.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 8;
/** Long after either window is there. */
const settledMs = 3000;

export default {
  name: "Process start to the open chat, signed in",
  floor: "to a blank window of the same framework",
  // On a quiet machine it takes 1.9 to 2.8 times as long.
  most: 3,
  measure: async () => {
    // In a single organization: who is in several is asked at every start which one to open.
    const zumo = await launch({ signedInAs: samplePeople[1].email });
    const blank = blankWindow();
    try {
      await zumo.page.getByRole("textbox", { name: "Instruction for Zumo" }).waitFor();
      await zumo.app.close();
      return await leastInTurns(
        runs,
        () => sinceStart(zumo.program, "chat:shown"),
        () => sinceStart(blank.program, "first-paint"),
      );
    } finally {
      await blank.close();
      await zumo.close();
    }
  },
} satisfies Benchmark;

/** From the start of a program to something that its page notes. Whoever looked in earlier would hold it up. */
async function sinceStart({ args, ...options }: Program, noted: string): Promise<number> {
  const startedAt = Date.now();
  const child = spawn(executablePath, [...args, "--remote-debugging-port=0"], {
    ...options,
    stdio: ["ignore", "ignore", "pipe"],
  });
  const ended = once(child, "exit");
  try {
    let address = "";
    for await (const line of createInterface({ input: child.stderr })) {
      address = /^DevTools listening on (.+)/.exec(line)?.[1] ?? "";
      if (address) break;
    }
    await setTimeout(settledMs);
    const browser = await chromium.connectOverCDP(address);
    const page = browser
      .contexts()[0]!
      .pages()
      .find((one) => one.url() !== "about:blank")!;
    await page.waitForFunction((name) => performance.getEntriesByName(name).length > 0, noted);
    const notedAt = await page.evaluate(
      (name) => performance.timeOrigin + performance.getEntriesByName(name)[0]!.startTime,
      noted,
    );
    return notedAt - startedAt;
  } finally {
    child.kill();
    await ended;
  }
}
