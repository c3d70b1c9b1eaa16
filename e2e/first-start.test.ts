import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { startCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { launch, test } from "./launch.ts";
import { field, say } from "./open-chat.ts";

test("whoever starts for the first time finds work that was done, and goes on with it", async () => {
  const data = mkdtempSync(join(tmpdir(), "zumo-cloud-"));
  const printed: string[] = [];
  const service = await startCloud({ port: 0, data, past: true, tell: (line) => void printed.push(line) });
  try {
    const { page } = await launch({ service });
    await page.getByLabel("Email address").fill("jonas@tidewater.example");
    await page.getByRole("button", { name: "Continue with email" }).click();
    await page.getByLabel("Sign-in code").waitFor();
    const [, code = ""] = /^Mail to jonas@tidewater\.example: .*: (\d{6})$/.exec(printed.at(-1) ?? "") ?? [];
    await page.getByLabel("Sign-in code").fill(code);
    await page.getByRole("button", { name: "Continue", exact: true }).click();

    const log = page.getByRole("log", { name: "Messages" });
    await expect(log).toContainText("Thanks. “Morning at the kiln” is for newcomers, then.");
    await expect(log).toContainText("People who don’t");
    const results = page.getByRole("region", { name: "Three posters for Kiln & Co" });
    await results.getByRole("button", { name: "Open Out of the kiln" }).click();
    const picture = page.getByRole("application", { name: "Out of the kiln" }).getByRole("img");
    await expect(picture).toHaveJSProperty("complete", true);

    await expect(field(page)).toBeVisible();
    await say(page, "Yes, please");
    await expect(log).toContainText("is done. How it was");
  } finally {
    await service.close();
    rmSync(data, { recursive: true });
  }
});
