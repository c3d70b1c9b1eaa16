import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { _electron, type ElectronApplication, type Page } from "@playwright/test";
import { environmentFor, executablePath, type Program } from "~/e2e/launch.ts";

/** Another app on the same framework, whose only window shows a word: the least that any app's window takes. */
interface BlankWindow {
  readonly program: Program;
  /** Quits the app if it runs, and starts it. */
  readonly restart: () => Promise<{ readonly app: ElectronApplication; readonly page: Page }>;
  readonly close: () => Promise<void>;
}

const script = `
  const { app, BrowserWindow } = require("electron");
  const page = "file://" + __dirname + "/index.html";
  app.whenReady().then(() => new BrowserWindow({ width: 1440, height: 960 }).loadURL(page));
`;

export function blankWindow(): BlankWindow {
  const folder = mkdtempSync(join(tmpdir(), "zumo-bench-"));
  mkdirSync(join(folder, "blank"));
  writeFileSync(join(folder, "blank/package.json"), JSON.stringify({ name: "blank", main: "index.cjs" }));
  writeFileSync(join(folder, "blank/index.cjs"), script);
  // A file, since a page may not load itself again from an address that holds it.
  writeFileSync(join(folder, "blank/index.html"), "<p>blank");
  const program = {
    args: [join(folder, "blank"), `--user-data-dir=${join(folder, "data")}`],
    cwd: folder,
    env: environmentFor(folder, {}),
  };
  let app: ElectronApplication | undefined;
  return {
    program,
    async restart() {
      await app?.close();
      app = await _electron.launch({ executablePath, ...program, colorScheme: null });
      return { app, page: await app.firstWindow() };
    },
    async close() {
      await app?.close();
      await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    },
  };
}
