import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { chromium, expect, test } from "@playwright/test";
import { createBuilder } from "vite";
import { browserLaunch } from "~/tests/browser-launch.ts";

const origin = "https://www.zumo.example";
const types: Readonly<Record<string, string>> = {
  html: "text/html",
  js: "text/javascript",
  css: "text/css",
  json: "application/json",
};

test("nobody is measured before they agree, and whoever takes that back is forgotten", async () => {
  const folder = await buildMeasuringSite();
  const browser = await chromium.launch(browserLaunch);
  const context = await browser.newContext({ baseURL: origin });
  const outside: string[] = [];
  await context.route("**/*", (route) => {
    const url = new URL(route.request().url());
    if (url.origin !== origin) {
      outside.push(url.href);
      // As by a browser that keeps its people from being measured: they keep the page.
      return route.abort();
    }
    const name = url.pathname === "/" ? "/index" : url.pathname;
    const file = [name, `${name}.html`].find((one) => /\.\w+$/.test(one) && existsSync(join(folder, one)));
    if (!file) return route.fulfill({ status: 404 });
    return route.fulfill({
      contentType: types[file.split(".").at(-1)!] ?? "",
      body: readFileSync(join(folder, file)),
    });
  });
  const page = await context.newPage();
  const cookies = async () => (await context.cookies()).map(({ name }) => name).toSorted();

  await page.goto("/invite?code=SECRET");
  await expect(page.getByText("We use cookies to measure traffic.")).toBeVisible();
  expect(outside).toEqual([]);
  expect(await cookies()).toEqual([]);

  // By keyboard, the page can be read while it asks.
  await page.keyboard.press("Tab");
  await expect(page.getByRole("link", { name: "Skip to content" })).toBeFocused();

  // Whoever only looks at the settings has chosen nothing.
  await page.getByRole("button", { name: "Customize" }).click();
  const dialog = page.getByRole("dialog", { name: "Privacy Settings" });
  await expect(dialog).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(dialog).toBeHidden();
  await page.getByRole("button", { name: "Accept All" }).click();
  await expect.poll(() => outside).toEqual(["https://www.googletagmanager.com/gtag/js?id=G-TEST"]);
  // Its script would take these from the address bar, where the invitation's code is.
  const told = () =>
    page.evaluate(() =>
      window.dataLayer!.flatMap((words) => {
        const [verb, value] = Array.from(words as ArrayLike<unknown>);
        return verb === "set" ? [value] : [];
      }),
    );
  const invite = `${origin}/invite`;
  expect(await told()).toEqual([{ page_location: invite, page_referrer: "" }]);
  await page.getByRole("link", { name: "Pricing" }).first().click();
  await expect(page).toHaveTitle("Pricing | Zumo");
  expect((await told()).at(-1)).toEqual({ page_location: `${origin}/pricing`, page_referrer: invite });

  // What the service's own script would set, and a cookie of the site's.
  await page.evaluate(() => {
    for (const name of ["_ga=1; domain=zumo.example", "_ga_TEST=1; domain=zumo.example", "_gallery=1"])
      document.cookie = `${name}; path=/`;
  });

  await page.getByRole("button", { name: "Privacy Settings" }).click();
  await dialog.getByRole("switch", { name: "Analytics" }).click();
  const reloaded = page.waitForEvent("load");
  await dialog.getByRole("button", { name: "Save Settings" }).click();
  await reloaded;
  // The site's own cookie stays, and the one that remembers the choice.
  expect(await cookies()).toEqual(["_gallery", "c15t"]);
  await expect(page.getByRole("button", { name: "Privacy Settings" })).toBeVisible();
  expect(outside).toHaveLength(1);
  await browser.close();
});

/** The website as it is built where visits are measured. */
async function buildMeasuringSite(): Promise<string> {
  const folder = join(import.meta.dirname, "../dist/measuring-site");
  process.env["ZUMO_SITE_ANALYTICS_ID"] = "G-TEST";
  const builder = await createBuilder({
    logLevel: "error",
    environments: {
      site: { build: { outDir: join(folder, "site") } },
      siteRenderer: { build: { outDir: join(folder, "site-renderer") } },
    },
  });
  delete process.env["ZUMO_SITE_ANALYTICS_ID"];
  for (const half of ["site", "siteRenderer"]) await builder.build(builder.environments[half]!);
  return join(folder, "site");
}
