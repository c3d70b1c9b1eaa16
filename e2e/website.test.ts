import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, devices, expect, type Page, test } from "@playwright/test";
import { type RunningCloud, startCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { browserLaunch } from "~/tests/browser-launch.ts";

const folder = join(import.meta.dirname, "../dist/site");

let cloud: RunningCloud;
test.beforeAll(async () => {
  cloud = await startCloud({ port: 0, data: mkdtempSync(join(tmpdir(), "zumo-site-")) });
});
test.afterAll(async () => {
  await cloud.close();
  rmSync(cloud.cloud.folder, { recursive: true });
});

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

async function openLive(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await waitUntilLive(page);
}

/** React marks what it has taken over. */
async function waitUntilLive(page: Page): Promise<void> {
  await page.waitForFunction(() => Object.keys(document.body).some((key) => key.startsWith("__react")));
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
    await waitUntilLive(page);
    await expect(page.getByRole("heading", { level: 1 })).toBeVisible();
  }
  expect(complaints).toEqual([]);
  await browser.close();
});

test("a visitor reads without scripts, and learns how to be invited", async () => {
  const { browser, page } = await openBrowser({ javaScriptEnabled: false });
  await page.goto("/pricing");
  await expect(page).toHaveTitle("Pricing | Zumo");
  await expect(page.getByText("Your first week of Starter costs $1.")).toBeVisible();
  await page.getByRole("link", { name: "Request an invite" }).first().click();
  await expect(page.getByText("Ask an organization admin for an invitation.")).toBeInViewport();
  await page.goto("/privacy");
  await expect(page.getByRole("heading", { level: 1 })).toHaveCSS("font-size", "36px");
  await page.goto("/enterprise");
  await expect(page.getByRole("main").getByRole("link")).toHaveAttribute("href", /^mailto:/);
  await expect(page.getByRole("button", { name: "Submit" })).toBeHidden();
  // Nothing is offered that only scripts can do.
  await expect(page.getByRole("button")).toHaveCount(0);
  await page.goto("/pricng");
  await expect(page).toHaveTitle("Page not found | Zumo");
  await browser.close();
});

for (const file of ["site", "enterprise-page"])
  test(`a visitor whose page lacks ${file}.js reads what visitors without scripts read`, async () => {
    const { browser, page } = await openBrowser();
    await page.route(`**/assets/${file}-*.js`, (route) => route.abort());
    await page.goto("/enterprise");
    await expect(page.getByRole("main").getByRole("link")).toHaveAttribute("href", /^mailto:/);
    await expect(page.getByRole("button")).toHaveCount(0);
    await browser.close();
  });

test("whoever reads text learns what the pages show", async ({ request }) => {
  const read = async (address: string) => {
    const answer = await request.get(`${cloud.origin}${address}`);
    expect(answer.headers()["content-type"]).toContain("text/markdown");
    return answer.text();
  };
  expect(await read("/docs/sign-in.md")).toContain("\n## Choose an organization\n");
  expect(await read("/enterprise.md")).toContain("help@zumo.example");
  const pricing = await read("/pricing.md");
  expect(pricing).toContain("\n### Do I pay per seat?\n");
  expect(pricing).toContain("Max 3× is $390 a month, with 429,000 credits");
  expect(pricing).toMatch(/\| Buy extra credits +\| Not included +\| Included +\| Included +\| Included +\|/);
});

test("by keyboard, a followed link leads to the top of the page that it opens", async () => {
  const { browser, page } = await openBrowser();
  await openLive(page, "/");
  const footer = page.getByRole("contentinfo");
  await footer.getByRole("link", { name: "Docs" }).press("Enter");
  // Its name is what a screen reader says.
  await expect(page.locator(":focus")).toHaveText("Introduction | Zumo Docs");
  await page.keyboard.press("Tab");
  await expect(page.getByRole("link", { name: "Skip to content" })).toBeFocused();
  await footer.getByRole("link", { name: "Pricing" }).press("Enter");
  await expect(page.locator(":focus")).toHaveText("Pricing | Zumo");
  await page.getByRole("link", { name: "Request an invite" }).first().press("Enter");
  await expect(page.locator(":focus")).toContainText("Zumo is currently invitation-only.");
  await browser.close();
});

test("a page stays readable when one of its files is missing, and waits for the network", async () => {
  const { browser, page } = await openBrowser();
  await page.route("**/assets/terms-of-service-*.js", (route) => route.abort());
  const failed = page.waitForEvent("requestfailed");
  await page.goto("/terms");
  await failed;
  const terms = page.getByRole("heading", { level: 1, name: "Terms of Service" });
  await expect(terms).toBeVisible();

  // From elsewhere, the page opens as it is delivered.
  await openLive(page, "/team");
  await page.getByRole("link", { name: "Terms" }).click();
  await expect(terms).toBeVisible();

  await openLive(page, "/team");
  await page.context().setOffline(true);
  await page.getByRole("link", { name: "Privacy" }).click();
  await expect(page.getByRole("alert")).toContainText("Check your connection.");
  await page.goBack();
  await expect(page.getByRole("heading", { level: 1, name: "About Zumo" })).toBeVisible();
  await page.goForward();
  await page.context().setOffline(false);
  await expect(page.getByRole("heading", { level: 1, name: "Privacy Policy" })).toBeVisible();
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

test("an address of the app's own leads there, or to the app itself, and one that leads nowhere says so", async () => {
  const { browser, page } = await openBrowser();
  const opens = page.getByRole("link", { name: "Open the Mac app" });
  for (const address of ["/login", "/invite?code=123", "/settings"]) {
    expect((await page.goto(address))?.status()).toBe(200);
    await expect(opens).toHaveAttribute("href", "zumo://");
  }
  const download = page.getByRole("link", { name: "Get Zumo for Mac" });
  await expect(download).toHaveAttribute("href", "https://zumo.example/download/mac");
  const phone = await browser.newPage({ ...devices["iPhone 15"], baseURL: cloud.origin });
  await phone.goto("/invite?code=123");
  const store = phone.getByRole("link", { name: "Get Zumo from the App Store" });
  await expect(store).toHaveAttribute("href", /^https:\/\/apps\.apple\.com\//);
  for (const address of ["/pricng", "/blog/nothing"]) {
    expect((await page.goto(address))?.status()).toBe(404);
    await expect(page.getByRole("heading", { name: "A little off canvas." })).toBeVisible();
  }
  await expect(page).toHaveTitle("Post not found | Zumo");
  await page.goto("/pricng");
  await waitUntilLive(page);
  await expect(page).toHaveTitle("Page not found | Zumo");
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
  const submit = async () => {
    await page.getByRole("combobox", { name: "Team size" }).click();
    await page.getByRole("option", { name: "201+" }).click();
    await page.getByRole("button", { name: "Submit" }).click();
  };
  // It fails while another page is on screen.
  let fail = () => Promise.resolve();
  await page.route("**/SubmitInquiry", (route) => void (fail = () => route.abort()), { times: 1 });
  await submit();
  await expect(page.getByRole("button", { name: "Sending…" })).toBeVisible();
  await page.getByRole("link", { name: "Privacy" }).first().click();
  await expect(message).toBeHidden();
  await fail();
  await page.goBack();
  await expect(page.getByRole("alert")).toBeVisible();
  await expect(message).toHaveValue("Films for forty brands.");
  await submit();
  await expect(page.getByText("Thanks for reaching out.")).toBeVisible();
  expect(cloud.cloud.state.inquiries).toMatchObject([{ email: "ana@studio.example" }]);
  await browser.close();
});
