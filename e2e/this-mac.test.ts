import { spawnSync } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type ElectronApplication, expect } from "@playwright/test";
import { repositoryOf } from "~/stand-ins/cloud/files/repositories.ts";
import { nodeAtPath, treeAt } from "~/stand-ins/cloud/files/tree.ts";
import { addSpace } from "~/stand-ins/cloud/spaces.ts";
import { startCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { readJson } from "~/stand-ins/mac/json-file.ts";
import { signal } from "~/stand-ins/mac/signal.ts";
import { changeMac, readMac } from "~/stand-ins/mac/state.ts";
import { environmentFor, firstPage, launch, startProgram, test } from "./launch.ts";
import { clearAway, packageApp } from "./packaged-app.ts";
import { setUpMac } from "./set-up-mac.ts";

test.skip(process.platform === "darwin", "a person's own Mac must not be enrolled by a test");

test("a Mac is set up, uploads what is put on its drive, and ejects it after signing out", async () => {
  const { app, page, home, cloud } = await launch({ signedInAs: "maya@tidewater.example", thisMac: true });
  const { state } = cloud.cloud;
  const place = { workspaceId: state.workspaces[0]!.id, idempotencyKey: "", createdBy: state.people[0]!.id };
  const [maya, jonas] = state.people.map(({ id }) => id);
  const [, twin] = [[maya!], [maya!, jonas!]].map(
    (people) => addSpace(cloud.cloud, { ...place, name: "Shots 1/2" }, people).space,
  );
  const mac = join(home, "mac");
  const card = await setUpMac(page);
  await expect(card).toContainText("Zumo drive at ~/Zumo");
  await expect.poll(() => menuBarItem(app)).toContain("Drive mounted at ~/Zumo");
  await card.getByRole("button", { name: "Open in Finder" }).click();
  await expect.poll(() => readMac(mac).opened.at(-1)).toBe(join(home, "Zumo"));

  writeFileSync(join(home, "Zumo/Kiln & Co/Glaze tests.txt"), "Ash, iron, patience.");
  await page.getByRole("link", { name: "Back to app" }).click();
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  const finder = page.getByRole("region", { name: "Finder" });
  await expect(
    finder.getByRole("button", { name: "Select Space Shots 1/2 (Jonas Lindqvist)" }),
  ).toBeVisible();
  await finder.getByRole("button", { name: "Select Space Kiln & Co" }).dblclick();
  await expect(finder.getByRole("button", { name: "Select Glaze tests.txt" })).toBeVisible();
  // Two Spaces of one name are two folders, and each gets its own files.
  const name = "Début.txt".normalize("NFC");
  writeFileSync(join(home, "Zumo/Shots 1:2 2", name.normalize("NFD")), "Wide, then close.");
  const files = repositoryOf(cloud.cloud, place.workspaceId, "space", twin!.id)!;
  await expect.poll(() => nodeAtPath(treeAt(files), files.rootId, name)?.name).toBe(name);

  changeMac(mac, () => ({ isUploadHeld: true }));
  writeFileSync(join(home, "Zumo/Kiln & Co/Last words.txt"), "Fire slowly.");
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
  const progress = page.getByText("Uploading 1 change from this Mac, then ejecting the Zumo drive…");
  await expect(progress).toBeVisible();
  expect(existsSync(join(home, "Zumo"))).toBe(true);
  changeMac(mac, () => ({ isUploadHeld: false }));
  await expect(progress).toBeHidden();
  await expect.poll(() => existsSync(join(home, "Zumo"))).toBe(false);
});

test("an installed copy leaves the Mac connected when it quits", async () => {
  const folder = mkdtempSync(join(tmpdir(), "zumo-background-"));
  const [applications, data, mac] = ["Applications", ".config/Zumo Local", "mac"].map((name) =>
    join(folder, name),
  ) as [string, string, string];
  const withApplications = join(import.meta.dirname, "../stand-ins/mac/with-applications");
  mkdirSync(applications);
  test.skip(
    spawnSync(withApplications, [applications, "/bin/true"]).status !== 0,
    "needs a Linux that lets a program see another folder as /Applications",
  );
  packageApp(join(applications, "Zumo Local.app"), {
    appId: "com.zumo.desktop.dev-local",
    version: "1.0.0",
    build: "401",
  });
  const cloud = await startCloud({ port: 0, data: join(folder, "cloud") });
  mkdirSync(data, { recursive: true });
  writeFileSync(join(data, `session-${encodeURIComponent(cloud.origin)}`), await signIn(cloud.origin));
  const executablePath = join(folder, "start");
  writeFileSync(
    executablePath,
    `#!/bin/sh\nexec "${withApplications}" "${applications}" "/Applications/Zumo Local.app/Contents/MacOS/Zumo" "$@"\n`,
    { mode: 0o755 },
  );
  const started: number[] = [];
  const start = async () => {
    const app = await startProgram({
      executablePath,
      env: environmentFor(folder, {
        ZUMO_API_URL: cloud.origin,
        ZUMO_BYTE_ORIGIN: cloud.origin,
        STAND_IN_MAC: mac,
      }),
    });
    started.push(app.process().pid!);
    return { app, page: await firstPage(app) };
  };
  try {
    const first = await start();
    await expect(await setUpMac(first.page)).toContainText("Connected");
    await expect.poll(() => menuBarItem(first.app)).toContain("✓ Keep Connected After Quitting");
    const [pid = 0] = Object.values(readMac(mac).agentPids);
    started.push(pid);
    await first.app.close();
    expect(signal(pid)).toBe(true);
    expect(readdirSync(join(folder, "Zumo"))).toContain("Kiln & Co");

    const { app } = await start();
    await expect.poll(() => menuBarItem(app)).toContain("Connected to Zumo");
    expect(signal(pid)).toBe(true);
    await app.evaluate(({ Tray }) => {
      const [item] = (Tray as unknown as { readonly shown: ReadonlySet<Shown> }).shown;
      item!.menu.items.find(({ label }) => label === "Keep Connected After Quitting")!.click();
    });
    await expect.poll(() => signal(pid)).toBe(false);
    // Until the app's own daemon reports, the menu tells what the agent's said last.
    const status = join(data, "zmd/updates/status.json");
    await expect.poll(() => (readJson(status) as { readonly pid: number }).pid).not.toBe(pid);
    await expect.poll(() => menuBarItem(app)).toContain("Drive mounted at ~/Zumo");
    await app.close();
    await expect.poll(() => existsSync(join(folder, "Zumo"))).toBe(false);
  } finally {
    await cloud.close();
    await clearAway(folder, started);
  }
});

interface Shown {
  readonly menu: {
    readonly items: readonly { readonly label: string; readonly checked: boolean; click(): void }[];
  };
}

/** The lines of the menu-bar item's menu. */
function menuBarItem(app: ElectronApplication): Promise<readonly string[]> {
  return app.evaluate(({ Tray }) => {
    const { shown } = Tray as unknown as { readonly shown: ReadonlySet<Shown> };
    return [...shown].flatMap(({ menu }) =>
      menu.items.map(({ label, checked }) => (checked ? `✓ ${label}` : label)),
    );
  });
}
