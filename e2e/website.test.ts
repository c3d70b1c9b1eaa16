import { mkdtempSync, readdirSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, expect, test } from "@playwright/test";
import { type RunningCloud, startCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { browserLaunch } from "~/tests/browser-launch.ts";

const folder = join(import.meta.dirname, "../dist/site");

let cloud: RunningCloud;
test.beforeAll(async () => {
  cloud = await startCloud({ port: 0, data: mkdtempSync(join(tmpdir(), "zumo-site-")) });
});
test.afterAll(() => cloud.close());

/** An ordinary browser, with all that its pages complain of. */
async function openBrowser({ javaScriptEnabled = true } = {}) {
  const browser = await chromium.launch(browserLaunch);
  const page = await browser.newPage({ javaScriptEnabled, baseURL: cloud.origin });
  const complaints: string[] = [];
  page.on("pageerror", (error) => complaints.push(`${page.url()}: ${error.message}`));
  page.on("console", (message) => {
    if (message.type() === "error") complaints.push(`${page.url()}: ${message.text()}`);
  });
  return { browser, page, complaints };
}

test("every page of the website goes live as it was delivered", async () => {
  const addresses = readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith(".html") && file !== "404.html")
    .map((file) => `/${file.replace(/(?:index)?\.html$/, "")}`);
  expect(addresses).toContain("/docs/sign-in");
  const { browser, page, complaints } = await openBrowser();
  for (const address of addresses) {
    const answer = await page.goto(address, { waitUntil: "domcontentloaded" });
    expect(answer?.status()).toBe(200);
    // React marks what it has taken over.
    await page.waitForFunction(() => Object.keys(document.body).some((key) => key.startsWith("__react")));
    await expect(page.getByRole("heading", { level: 1 })).toBeVisible();
  }
  expect(complaints).toEqual([]);
  await browser.close();
});

test("a visitor reads without scripts, and learns how to be invited", async () => {
  const { browser, page } = await openBrowser({ javaScriptEnabled: false });
  await page.goto("/pricing");
  await expect(page).toHaveTitle("Pricing | Zumo");
  await expect(page.getByText("How does usage work?")).toBeVisible();
  await page.getByRole("link", { name: "Request an invite" }).first().click();
  await expect(page.getByText("Ask an organization admin for an invitation.")).toBeInViewport();
  const markdown = await page.request.get("/docs/sign-in.md");
  expect(markdown.headers()["content-type"]).toContain("text/markdown");
  expect(await markdown.text()).toContain("\n## Choose an organization\n");
  await browser.close();
});

test("what stays dark in both schemes is dark in the dark one", async () => {
  const { browser, page } = await openBrowser();
  await page.emulateMedia({ colorScheme: "dark" });
  await page.goto("/brand-kit");
  const white = page.getByRole("img", { name: "Zumo white wordmark" });
  await expect(white.locator("..")).toHaveCSS("background-color", "rgb(17, 17, 17)");
  await browser.close();
});

test("an address that leads nowhere says so, the app's own too", async () => {
  const { browser, page } = await openBrowser();
  for (const address of ["/pricng", "/login", "/blog/nothing"]) {
    expect((await page.goto(address))?.status()).toBe(404);
    await expect(page.getByRole("heading", { name: "A little off canvas." })).toBeVisible();
  }
  await expect(page).toHaveTitle("Post not found | Zumo");
  await browser.close();
});

test("an inquiry sent from a browser arrives", async () => {
  const { browser, page } = await openBrowser();
  await page.goto("/enterprise");
  await page.getByLabel("First name").fill("Ana");
  await page.getByLabel("Last name").fill("Reyes");
  await page.getByLabel("Work email").fill("ana@studio.example");
  await page.getByLabel("Company").fill("Studio Reyes");
  const message = page.getByLabel("What would you like to do");
  await message.fill("Films for forty brands.");
  // Whoever looks something up, or loads the page again, needn't write it again.
  await page.getByRole("link", { name: "Privacy" }).first().click();
  await expect(message).toBeHidden();
  await page.goBack();
  await expect(message).toHaveValue("Films for forty brands.");
  await page.reload();
  await expect(message).toHaveValue("Films for forty brands.");
  await page.getByRole("combobox", { name: "Team size" }).click();
  await page.getByRole("option", { name: "201+" }).click();
  await page.getByRole("button", { name: "Submit" }).click();
  await expect(page.getByText("Thanks for reaching out.")).toBeVisible();
  expect(cloud.cloud.state.inquiries).toMatchObject([{ email: "ana@studio.example" }]);
  await browser.close();
});
