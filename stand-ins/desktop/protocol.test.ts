/*
 * Checks which file an address of a registered source leads to, using a real temporary folder with
 * one file outside the served root. The setup runs as the module loads, and the folder is removed
 * after the tests. Each row pairs an address with the expected path, or with undefined where
 * nothing may be served.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { protocol, servedFile } from "./protocol.ts";
import { becomeReady } from "./readiness.ts";

const folder = mkdtempSync(join(tmpdir(), "protocol-"));
afterAll(() => rmSync(folder, { recursive: true }));
mkdirSync(join(folder, "pages/assets"), { recursive: true });
for (const file of ["secret", "pages/start.html", "pages/assets/a b.js"])
  writeFileSync(join(folder, file), "");
// The link lies inside the served folder but its target doesn't, so only resolving it shows that
// it leads outside.
symlinkSync(join(folder, "secret"), join(folder, "pages/link"));
// `registerSource` throws until the app counts as ready.
becomeReady();
protocol.registerSource("app", {
  routes: [
    {
      match: { host: "zumo" },
      source: { type: "directory", root: join(folder, "pages"), index: "start.html" },
    },
    { match: { host: "frame" }, source: { type: "directory", root: join(folder, "pages"), index: "" } },
    {
      match: { host: "frame", path: "/own/" },
      source: { type: "directory", root: join(folder, "pages/assets"), index: "" },
    },
  ],
});

test.each([
  ["app://zumo/", "pages/start.html"],
  ["app://zumo/assets/a%20b.js?v=1", "pages/assets/a b.js"],
  ["app://frame/", undefined],
  ["app://frame/start.html", "pages/start.html"],
  ["app://frame/own/a%20b.js", "pages/assets/a b.js"],
  ["app://other/start.html", undefined],
  ["app://zumo/assets", undefined],
  ["app://zumo/missing.js", undefined],
  ["app://zumo/%2e%2e%2fsecret", undefined],
  ["app://zumo/link", undefined],
  ["app://zumo/start.html%00", undefined],
  ["app://zumo/%zz", undefined],
])("%s leads to %s", (address, file) => {
  // `file &&` keeps an expected undefined as it is instead of joining it to the folder.
  expect(servedFile(new URL(address))?.file).toBe(file && join(folder, file));
});
