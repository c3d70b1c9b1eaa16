/*
 * Times 8 MiB on the way to a forked process that echoes it, against the same message inside the
 * page. The channel is set up once, before the first run, and then used for all runs, which go by
 * turns.
 */
import { join } from "node:path";
import { inApp, inTurns, takePorts, timeMessages } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const bytes = 8 * 1024 * 1024;
const runs = 5;
const echo = join(import.meta.dirname, "echo.cjs");

export default {
  name: "8 MiB from the page to a service process and back",
  floor: "8 MiB to and fro inside the page",
  measure: () =>
    inApp(async ({ app, page }) => {
      await takePorts(page, () =>
        app.evaluate(({ BrowserWindow, MessageChannelMain, utilityProcess }, file) => {
          // Both ends are transferred, one to the process and one to the page, so messages
          // afterwards don't pass through the main process's own code.
          const { port1, port2 } = new MessageChannelMain();
          utilityProcess.fork(file).postMessage(null, [port1]);
          BrowserWindow.getAllWindows()[0]!.webContents.mainFrame.postMessage("engine:port", null, [port2]);
        }, echo),
      );
      const time = (through: "engine" | "own") =>
        timeMessages(page, through, { message: { type: "echo" }, bytes, count: 1 });
      return inTurns(
        runs,
        () => time("engine"),
        () => time("own"),
      );
    }),
} satisfies Benchmark;
