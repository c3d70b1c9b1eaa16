/*
 * Checks the built pages from two sides: the running app doesn't know the gallery's address, and
 * no built script contains a phrase from it.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";

const assets = join(import.meta.dirname, "../dist/pages/assets");

test("what ships has no developer pages, and none of their code", async () => {
  const { page } = await launch({ signedInAs: "maya@tidewater.example" });
  await page.evaluate(() => location.assign("/dev/gallery"));
  await expect(page.getByText("Page not found")).toBeVisible();

  const scripts = readdirSync(assets).filter((name) => name.endsWith(".js"));
  // Without scripts the loop below would check nothing and pass, for instance after a build into
  // another folder.
  expect(scripts.length).toBeGreaterThan(0);
  for (const name of scripts)
    expect(readFileSync(join(assets, name), "utf8").includes("Replay enter"), name).toBe(false);
});
