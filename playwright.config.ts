import { defineConfig } from "@playwright/test";

export default defineConfig({
  testDir: "e2e",
  globalSetup: "./e2e/build.ts",
  timeout: 120_000,
  // Several apps start at once, each with a browser of its own.
  expect: { timeout: 20_000 },
  fullyParallel: true,
  workers: 4,
  forbidOnly: !!process.env["CI"],
});
