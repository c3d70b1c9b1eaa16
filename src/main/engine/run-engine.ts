import { randomUUID } from "node:crypto";
import { join } from "node:path";
import {
  app,
  BrowserWindow,
  MessageChannelMain,
  type MessagePortMain,
  Notification,
  safeStorage,
  utilityProcess,
  type UtilityProcess,
  type WebFrameMain,
} from "electron";
import type { UnsentReply } from "~/packages/agreed/page-messages.ts";
import type { OwnFacts } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import type { Configuration } from "../config.ts";
import type { AppLife } from "../life.ts";
import { type Launch, shippingId } from "../manifest.ts";
import { type NoticeCentre, banners } from "../surfaces/banners.ts";
import { thisMacTray } from "../surfaces/tray.ts";
import { openExternal } from "../windows/web-contents.ts";
import { answerAsks } from "./asks.ts";
import { engineInit } from "./engine-init.ts";
import { type AnswerText, type Engine, type EngineReport, superviseEngine } from "./supervisor.ts";

interface HostOptions {
  readonly launch: Launch;
  readonly config: Configuration;
  readonly own: OwnFacts | undefined;
  /** Folder of the built programs. */
  readonly built: string;
  /** Folder of the menu-bar item's pictures. */
  readonly trayImages: string;
  readonly log: Log;
  readonly life: AppLife;
  readonly trusted: (frame: WebFrameMain) => boolean;
  readonly show: () => void;
  readonly openLink: (link: string) => void;
  /** Takes what the person wrote on a notification and didn't arrive. */
  readonly giveBack: (reply: UnsentReply) => void;
  readonly updateReady: (ready: boolean) => void;
  /** Replaces the app by a verified update; answers only when that failed. */
  readonly install: (engine: UtilityProcess, update: string) => Promise<AnswerText | undefined>;
}

/** Runs the engine and gives it the operating system's surfaces: banners, the menu-bar item, the keychain. */
export function runEngine(options: HostOptions): Engine<WebFrameMain> {
  const { launch, config, log, life } = options;
  let sealed = false;
  const serve = answerAsks(config, log);
  const tray = thisMacTray(
    { quiet: config.quiet, badge: config.badge, images: options.trayImages },
    { act: (action) => engine.tell({ type: "this-mac", action }), open: options.show },
  );
  const showBanners = banners(
    noticeCentre,
    (action) => engine.tell({ type: "notification", deed: randomUUID(), action }),
    options.openLink,
    log,
  );

  const report = (message: EngineReport): void => {
    switch (message.type) {
      case "notifications":
      case "notification-failed":
        showBanners(message);
        break;
      case "unsent-reply":
        options.giveBack({ link: message.link, reply: message.reply });
        break;
      case "open-browser":
        openExternal(message.url, config.api);
        break;
      case "update-ready":
        options.updateReady(message.ready);
        break;
      case "show-window":
        options.show();
        if (!config.quiet && life.mayOpenWindows()) app.focus({ steal: true });
        break;
      case "this-mac":
        tray.show(message.mac);
        break;
      default:
        message satisfies never;
    }
  };

  const engine = superviseEngine<MessagePortMain, UtilityProcess, WebFrameMain>({
    fork: () =>
      utilityProcess.fork(join(options.built, "engine/index.js"), [], { serviceName: "Zumo Engine" }),
    init: () => engineInit(launch, config, sealed, options.own),
    channel: () => new MessageChannelMain(),
    pages: () => BrowserWindow.getAllWindows().map((window) => window.webContents.mainFrame),
    trusted: options.trusted,
    life,
    exited() {
      tray.engineGone();
      options.updateReady(false);
    },
    report,
    serve: (ask, asking) => (ask.type === "install" ? options.install(asking, ask.text) : serve(ask)),
    log,
  });
  // Pages open meanwhile and wait for the engine.
  void maySeal(config.appId).then((may) => {
    sealed = may;
    engine.startEngine();
  });
  return engine;
}

/**
 * What people use keeps no session in the clear, whatever the keychain does. Other editions may have to: it can say that
 * it is there, and refuse them nonetheless.
 */
async function maySeal(appId: string): Promise<boolean> {
  if (appId === shippingId) return true;
  return safeStorage.encryptStringAsync("Zumo").then(
    () => true,
    () => false,
  );
}

const noticeCentre: NoticeCentre<Notification> = {
  make: (notice) => new Notification(notice),
  removeAll() {
    // Elsewhere the system knows notifications only by their objects.
    if (process.platform === "darwin") Notification.removeAll();
  },
  setBadge: (count) => void app.setBadgeCount(count),
};
