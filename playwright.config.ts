import { defineConfig } from "@playwright/test";

export default defineConfig({
  testDir: "e2e",
  globalSetup: "./e2e/build.ts",
  timeout: 120_000,
  // Several apps start at once, each with a browser of its own.
  expect: { timeout: 20_000 },
  fullyParallel: true,
  // On a machine with other work an app may not get its turn in time. What is broken fails twice.
  retries: 1,
  workers: 4,
  forbidOnly: !!process.env["CI"],
});
