// Renders the bot's looks and its crate into packages/assets/files: `npx tsx scripts/render-looks.ts`.
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { chromium } from "@playwright/test";
import { createServer } from "vite";
import { browserLaunch } from "../tests/browser-launch.ts";

const root = join(import.meta.dirname, "..");
const files = join(root, "packages/assets/files");

const server = await createServer({
  root,
  configFile: false,
  logLevel: "error",
  server: { port: 0, hmr: false },
  optimizeDeps: { entries: ["scripts/looks/page.ts"] },
  plugins: [
    {
      name: "looks",
      configureServer: ({ middlewares }) => {
        middlewares.use("/looks", (_request, response) => {
          response.setHeader("content-type", "text/html");
          response.end('<!doctype html><script type="module" src="/scripts/looks/page.ts"></script>');
        });
      },
    },
  ],
});
await server.listen();
const browser = await chromium.launch(browserLaunch);
try {
  const page = await browser.newPage();
  page.on("pageerror", (error) => console.error(error));
  await page.exposeFunction("save", (name: string, base64: string) => {
    const bytes = Buffer.from(base64, "base64");
    writeFileSync(join(files, name), bytes);
    console.log(`${name} ${Math.round(bytes.length / 1024)} kB`);
  });
  await page.goto(new URL("/looks", server.resolvedUrls!.local[0]).href);
  await page.waitForFunction(() => "renderLooks" in window, undefined, { timeout: 60_000 });
  await page.evaluate(() => window.renderLooks());
} finally {
  await browser.close();
  await server.close();
}
