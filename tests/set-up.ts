import { afterAll, vi } from "vitest";
import { patienceMs } from "./patience.ts";

// Vitest has no setting for how long this one waits, and gives up after a second.
const { waitFor } = vi;
vi.waitFor = (callback, options) => waitFor(callback, options ?? { timeout: patienceMs });

// The next file may run in the same process.
afterAll(() => {
  vi.waitFor = waitFor;
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
