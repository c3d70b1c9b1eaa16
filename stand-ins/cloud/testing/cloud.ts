import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach } from "vitest";
import { type RunningCloud, startCloud } from "../start-cloud.ts";

type TestCloud = RunningCloud & {
  /** Moves the service's clock, which stands still otherwise. */
  readonly pass: (milliseconds: number) => void;
  /** Ends the service and starts it again on what it kept. */
  readonly restart: () => Promise<void>;
};

/** A fresh local cloud for every test of a file. Its agent takes no time, unless it has a pace. */
export function testCloud(pace = 0): TestCloud {
  let running: RunningCloud;
  let data: string;
  let now: number;
  const start = async () => {
    running = await startCloud({ port: 0, data, now: () => now, pace });
  };
  beforeEach(async () => {
    now = Date.UTC(2026, 4, 4, 9);
    data = mkdtempSync(join(tmpdir(), "cloud-"));
    await start();
  });
  afterEach(async () => {
    await running.close();
    rmSync(data, { recursive: true });
  });
  return {
    get origin() {
      return running.origin;
    },
    get cloud() {
      return running.cloud;
    },
    setFaults: (faults) => running.setFaults(faults),
    callsOf: (method) => running.callsOf(method),
    close: () => running.close(),
    pass: (milliseconds) => {
      now += milliseconds;
    },
    restart: async () => {
      await running.close();
      await start();
    },
  };
}
