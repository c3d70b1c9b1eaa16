import { randomBytes } from "node:crypto";
import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { launch } from "~/e2e/launch.ts";
import { sliceBytes } from "~/pages/repositories/content-manifest.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const megabytes = 256;
const runs = 3;
const atOnce = 4;
/** A fast line to the office. On this machine alone, everything would go by how fast its disk is read twice. */
const lineMegabits = 500;

declare global {
  var film: File;
}

export default {
  name: `A film of ${megabytes} MB uploaded over a line of ${lineMegabits} Mbit/s`,
  floor: "the same bytes sent to the same addresses by plain fetch",
  most: 1.3,
  measure: async () => {
    const { page, cloud, home, close } = await launch({ signedInAs: "maya@tidewater.example" });
    // What the store holds already isn't sent again.
    const forget = () => rmSync(join(cloud.cloud.folder, "chunks"), { recursive: true, force: true });
    try {
      await page.getByText("Tidewater Studio").click();
      await page.getByRole("button", { name: "Finder", exact: true }).click();
      await page.getByRole("button", { name: "Select Zumo", exact: true }).dblclick();
      await page.getByRole("button", { name: "Select Moodboard", exact: true }).waitFor();
      // Chosen from the disk, as films are.
      const film = join(home, "Film.mov");
      writeFileSync(film, randomBytes(megabytes * 1024 ** 2));
      await page.evaluate(() => {
        const chooser = Object.assign(document.createElement("input"), { type: "file", id: "film" });
        chooser.addEventListener("change", () => (globalThis.film = chooser.files![0]!));
        document.body.append(chooser);
      });
      await page.locator("#film").setInputFiles(film);

      let takes = 0;
      const upload = (): Promise<number> => {
        forget();
        takes += 1;
        return page.evaluate(async (name) => {
          const input = document.querySelector<HTMLInputElement>('[aria-label="Choose files to upload"]')!;
          const files = new DataTransfer();
          files.items.add(new File([globalThis.film], name));
          input.files = files.files;
          performance.clearResourceTimings();
          const startedAt = performance.now();
          input.dispatchEvent(new Event("change", { bubbles: true }));
          while (!document.querySelector(`[aria-label="Select ${name}"]`))
            await new Promise((resolve) => requestAnimationFrame(resolve));
          return performance.now() - startedAt;
        }, `Take ${takes}.mov`);
      };
      const send = (): Promise<number> => {
        forget();
        return page.evaluate(
          async ([size, senders]) => {
            const addresses = performance
              .getEntriesByType("resource")
              .map(({ name }) => name)
              .filter((name) => name.includes("/bytes/parts/"));
            const left = [...new Set(addresses)].values();
            const startedAt = performance.now();
            const sendOn = async () => {
              for (const address of left) {
                const start = Number(/\/(\d+)(?:\?|$)/.exec(address)![1]) * size;
                const body = globalThis.film.slice(start, start + size);
                // An address that the browser hasn't asked for yet, as in the upload.
                const fresh = `${address}&sent=${startedAt}`;
                const { ok } = await fetch(fresh, { method: "PUT", body });
                if (!ok) throw new Error(`${address} took nothing.`);
              }
            };
            await Promise.all(Array.from({ length: senders }, sendOn));
            return performance.now() - startedAt;
          },
          [sliceBytes, atOnce] as const,
        );
      };
      const devtools = await page.context().newCDPSession(page);
      await devtools.send("Network.enable");
      await devtools.send("Network.emulateNetworkConditions", {
        offline: false,
        latency: 0,
        downloadThroughput: -1,
        uploadThroughput: (lineMegabits * 1e6) / 8,
      });
      // The first shows the addresses.
      await upload();
      return await leastInTurns(runs, upload, send);
    } finally {
      await close();
    }
  },
} satisfies Benchmark;
