import { defineConfig } from "@playwright/test";
import { patienceMs, testTimeoutMs } from "./tests/patience.ts";

export default defineConfig({
  testDir: "e2e",
  globalSetup: "./e2e/build.ts",
  timeout: testTimeoutMs,
  expect: { timeout: patienceMs },
  fullyParallel: true,
  // Each starts many processes. More of them at once would only hold each other up.
  workers: "75%",
  forbidOnly: !!process.env["CI"],
});
