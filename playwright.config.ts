import { defineConfig } from "@playwright/test";
import { patienceMs, testTimeoutMs } from "./tests/patience.ts";

export default defineConfig({
  testDir: "e2e",
  globalSetup: "./e2e/build.ts",
  timeout: testTimeoutMs,
  expect: { timeout: patienceMs },
  fullyParallel: true,
  // Tests wait more than they reckon.
  workers: "100%",
  forbidOnly: !!process.env["CI"],
});
