/*
 * Runs the packaged app as a process of its own from a Downloads folder, and follows it as it
 * moves to Applications and hands over to the installed copy. One temporary folder holds the
 * bundle, the cloud's data, the logs and what the program sees as /Applications. Both copies write
 * to the same log, so the process id tells them apart.
 */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "@playwright/test";
import { startCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { environmentFor } from "./launch.ts";
import { clearAway, packageApp } from "./packaged-app.ts";

const withApplications = join(import.meta.dirname, "../stand-ins/mac/with-applications");

test("a copy in Downloads moves itself to Applications, opens there, and quits when that has painted", async () => {
  const folder = mkdtempSync(join(tmpdir(), "zumo-copy-"));
  const applications = join(folder, "Applications");
  mkdirSync(applications);
  // Trying it with a program that does nothing shows whether this system allows it.
  test.skip(
    process.platform === "darwin" || spawnSync(withApplications, [applications, "/bin/true"]).status !== 0,
    "needs a Linux that lets a program see another folder as /Applications",
  );
  // Left behind by the trial above. Without `force`, this fails if the folder isn't there.
  rmSync(`${applications}.root`, { recursive: true });
  const cloud = await startCloud({ port: 0, data: join(folder, "cloud") });
  const copy = packageApp(join(folder, "Downloads/Zumo.app"), {
    appId: "com.zumo.desktop.dev-local",
    version: "1.0.0",
    build: "401",
  });
  const log = () =>
    readFileSync(join(folder, "Library/Logs/Zumo Local/main.log"), "utf8")
      .split("\n")
      .filter(Boolean)
      .map((line) => JSON.parse(line) as { readonly event: string; readonly pid: number });
  const refused = spawn(withApplications, [applications, join(copy, "Contents/MacOS/Zumo")], {
    env: {
      ...environmentFor(folder, { ZUMO_API_URL: cloud.origin, ZUMO_BYTE_ORIGIN: cloud.origin }),
      STAND_IN_MAC: join(folder, "mac"),
      STAND_IN_ANSWERS: "[0]",
    },
    stdio: "inherit",
  });
  try {
    // Code 0 and no signal: the copy quit by itself and wasn't killed.
    expect(await once(refused, "exit")).toEqual([0, null]);
    const events = log().map(({ event, pid }) => (pid === refused.pid ? event : `installed ${event}`));
    // The order counts: the first copy reports the other as opened only after that one has
    // painted.
    expect(events.filter((event) => /copy:(refused|move|opened)|start|painted/.test(event))).toEqual([
      "copy:refused",
      "copy:move",
      "installed start",
      "installed window:painted",
      "copy:opened",
    ]);
    expect(existsSync(copy)).toBe(false);
    expect(readdirSync(applications)).toEqual(["Zumo Local.app"]);
  } finally {
    await cloud.close();
    // The installed app outlives the copy that started it, so its process id is taken from the
    // log, which must be read before the folder goes.
    await clearAway(folder, [refused.pid!, ...log().map(({ pid }) => pid)]);
  }
});
