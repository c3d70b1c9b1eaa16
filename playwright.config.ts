import { defineConfig } from "@playwright/test";

export default defineConfig({
  testDir: "e2e",
  globalSetup: "./e2e/build.ts",
  timeout: 60_000,
  fullyParallel: true,
  workers: 4,
  forbidOnly: !!process.env["CI"],
});
