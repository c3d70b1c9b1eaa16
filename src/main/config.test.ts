/*
 * Checks how the manifest, the environment and the place of the executable combine into the app's
 * configuration. Each test passes these facts to `readLaunch` through a helper, and most hand the
 * result to `readConfig`, which also resolves paths on disk and can refuse to start. The cases
 * turn on which kind of build may be steered by environment variables.
 */
import { mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { type Configuration, readConfig } from "./config.ts";
import { type Environment, type Launch, readLaunch } from "./manifest.ts";

/**
 * The place of an installed app. The expected path of the bundled daemon derives from it.
 */
const executable = "/Applications/Zumo.app/Contents/MacOS/Zumo";
const silent = () => Promise.resolve();

/**
 * Builds a packaged macOS launch whatever system the tests run on. The facts are spread last, so a
 * test can move the executable elsewhere.
 */
function launched(zumo: object, environment: Environment = {}, facts: object = {}): Launch {
  return readLaunch({
    manifestText: JSON.stringify({ zumo }),
    version: "1.0.0",
    packaged: true,
    platform: "darwin",
    executable,
    environment,
    ...facts,
  });
}

test.each<[string, object, Environment, Partial<Configuration>]>([
  [
    "the shipping build takes nothing from outside",
    { appId: "com.zumo.desktop", api: "https://api.zumo.example/v1/", updates: "https://get.example/m.json" },
    { ZUMO_API_URL: "https://evil.example", ZUMO_UPDATE_FEED: "https://evil.example", ZUMO_ZMD: "/tmp/zmd" },
    {
      installed: true,
      badge: "",
      api: "https://api.zumo.example",
      updates: "https://get.example/m.json",
      zmd: "/Applications/Zumo.app/Contents/MacOS/zmd",
    },
  ],
  [
    "a development build takes servers, and the page server on this machine",
    { appId: "com.zumo.desktop.dev", api: "https://api.zumo.example" },
    {
      ZUMO_API_URL: "http://localhost:4000/api/",
      ZUMO_RENDERER_URL: "http://127.0.0.1:5173/login",
      ZUMO_QUIET: "1",
    },
    {
      api: "http://localhost:4000",
      renderer: "http://127.0.0.1:5173",
      badge: "DEV",
      quiet: false,
      updates: "",
    },
  ],
  ["only the test build is quiet", { appId: "com.zumo.desktop.test" }, { ZUMO_QUIET: "1" }, { quiet: true }],
  ["a build of another name says that it is one", { appId: "com.zumo.other" }, {}, { badge: "DEV" }],
])("configuration: %s", async (_, zumo, environment, expected) => {
  // Compares just the fields a row names; the rest of the configuration may hold anything.
  const config = await readConfig(launched(zumo, environment), executable, silent);
  expect(config).toMatchObject(expected);
});

test("a shipping build that is not installed never looks for updates", async () => {
  const manifest = { appId: "com.zumo.desktop", updates: "https://get.example/m.json" };
  // Started from a mounted volume, the app still names the Applications folder as its home but
  // doesn't count as installed.
  const launch = launched(manifest, {}, { executable: "/Volumes/Zumo/Zumo.app/Contents/MacOS/Zumo" });
  expect(launch).toMatchObject({ installed: false, home: "/Applications/Zumo.app" });
  expect((await readConfig(launch, executable, silent)).updates).toBe("");
});

test.each([
  [
    { ZUMO_RENDERER_URL: "https://127.0.0.1:5173" },
    "ZUMO_RENDERER_URL must be an http address on this Mac, not ",
  ],
  [
    { ZUMO_RENDERER_URL: "http://example.com" },
    "ZUMO_RENDERER_URL must be an http address on this Mac, not ",
  ],
  [{ ZUMO_UPDATE_FEED: "http://example.com" }, "The update feed must be an https address, not "],
  [{ ZUMO_API_URL: "localhost:4000" }, "localhost:4000"],
])("%o stops the start", async (environment, message) => {
  // The launch is built outside the assertion, so the rejection has to come from `readConfig`.
  // Messages match in part, which is why the table can leave out the address at their end.
  await expect(readConfig(launched({}, environment), executable, silent)).rejects.toThrow(message);
});

test("a daemon inside an app bundle is refused, also behind a link", async () => {
  const folder = await mkdtemp(join(tmpdir(), "zumo-config-"));
  // Registered before the folder is filled, so it is removed even if a later step fails.
  onTestFinished(() => rm(folder, { recursive: true }));
  const inside = join(folder, "Other.app/Contents/MacOS");
  await mkdir(inside, { recursive: true });
  await writeFile(join(inside, "zmd"), "");
  // The configured path lies outside any bundle; only resolving the link reveals where the daemon
  // really is.
  await symlink(join(inside, "zmd"), join(folder, "zmd"));
  const events: string[] = [];
  // `void` drops the number that `push` returns, as the log must answer a promise of nothing.
  const log = async (event: string) => void events.push(event);
  const config = await readConfig(launched({}, { ZUMO_ZMD: join(folder, "zmd") }), executable, log);
  // A refused daemon doesn't stop the start: the configuration is still returned, and the refusal
  // is logged once.
  expect(config.zmd).toBe("");
  expect(events).toEqual(["zmd:refused"]);
});

test("crash reports of a development build go where it is told, or nowhere", () => {
  const sentry = { dsn: "https://a@b/1", environment: "staging", crashLogs: { zmd: "https://c@d/2" } };
  const settings = (environment: Environment) => launched({ sentry }, environment).crashReports;
  // Without an override the manifest's settings pass through unchanged.
  expect(settings({})).toEqual(sentry);
  expect(settings({ ZUMO_SENTRY_DSN: "" })).toBeUndefined();
  // An address of its own replaces both the app's and the daemon's, so no report reaches the
  // manifest's. The environment name stays, and the release is formed from version 1.0.0.
  expect(settings({ ZUMO_SENTRY_DSN: "https://own@x/3" })).toEqual({
    release: "zumo-desktop@1.0.0",
    environment: "staging",
    dsn: "https://own@x/3",
    crashLogs: { zmd: "https://own@x/3" },
  });
});
