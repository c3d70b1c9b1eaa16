import { realpath } from "node:fs/promises";
import { dirname, join } from "node:path";
import { type ErrorEvent, type EventHint, getClient, init, IPCMode } from "@sentry/electron/main";
import { app, ipcMain } from "electron";
import type { OwnFacts } from "~/src/shared/engine-messages.ts";
import { privately, report } from "~/src/shared/report.ts";
import type { CrashReportSettings } from "../manifest.ts";
import { cleanEnvelope } from "./crash-envelope.ts";
import { scrubDump } from "./minidump.ts";
import { pageEvent } from "./page-event.ts";

/** Starts sending crash reports, every one of them rebuilt first, and answers what they say of the app. */
export function reportCrashes(settings: CrashReportSettings): OwnFacts {
  const { dsn, release = "", environment = "" } = settings;
  const bundles = [join(dirname(app.getPath("exe")), "../..")];
  void realpath(bundles[0]!).then(
    (real) => bundles.push(real),
    () => {},
  );
  const own: OwnFacts = {
    release,
    environment,
    os: {
      name: process.platform === "darwin" ? "macOS" : process.platform,
      version: process.getSystemVersion(),
    },
    device: { arch: process.arch, family: "Desktop" },
    app: { app_version: app.getVersion() },
  };

  const rebuilt = new WeakSet<object>();
  init({
    dsn,
    release,
    environment,
    ...privately,
    // The other mode registers a scheme for pages, which would replace the registration of the app's own scheme.
    ipcMode: IPCMode.Classic,
    // This one adds a preload script to every page. The app's own bridge does that part.
    integrations: (defaults) => defaults.filter(({ name }) => name !== "PreloadInjection"),
    async beforeSend(event, hint) {
      await scrubAttachments(hint, bundles);
      const sent = report(event, own);
      rebuilt.add(sent);
      return sent as unknown as ErrorEvent;
    },
  });
  closePageChannels();
  getClient()?.on("beforeEnvelope", (envelope) => cleanEnvelope(envelope, own, rebuilt));
  return own;
}

/** Only minidumps go along, and only their scrubbed copies. */
async function scrubAttachments(hint: EventHint, bundles: readonly string[]): Promise<void> {
  const kept = [];
  for (const attachment of hint.attachments ?? []) {
    const { data, attachmentType } = attachment;
    if (attachmentType !== "event.minidump" || typeof data === "string") continue;
    const scrubbed = await scrubDump(data, bundles);
    if (scrubbed) kept.push({ ...attachment, data: scrubbed });
  }
  hint.attachments = kept;
}

const channel = (name: string) => `sentry-ipc.${name}`;

/** Pages may say that they crashed, and nothing else. */
function closePageChannels(): void {
  for (const name of ["scope", "structured-log", "metric", "status"])
    ipcMain.removeAllListeners(channel(name));
  ipcMain.removeHandler(channel("feedback"));
  for (const name of ["start", "envelope"]) {
    const listeners = ipcMain.listeners(channel(name));
    ipcMain.removeAllListeners(channel(name));
    ipcMain.on(channel(name), (event, ...args: readonly unknown[]) => {
      if (name === "envelope" && !pageEvent(args[0])) return;
      for (const listener of listeners) {
        try {
          listener(event, ...args);
        } catch {
          // What a page sent must not disturb the app.
        }
      }
    });
  }
}
