import { ipcMain, type WebContents, type WebFrameMain } from "electron";
import { channels } from "~/packages/agreed/page-messages.ts";

interface PageActions {
  readonly trusted: (frame: WebFrameMain | null) => frame is WebFrameMain;
  /** The page wants a port to the engine. */
  readonly connect: (frame: WebFrameMain) => void;
  /** It takes links and menu commands from now on. */
  readonly ready: (page: WebContents, frame: WebFrameMain) => void;
  /** It shows this chat. */
  readonly showing: (page: WebContents, chat: unknown) => void;
}

/** All that a page can say to this process. */
export function hearPages({ trusted, connect, ready, showing }: PageActions): void {
  ipcMain.on(channels.connectEngine, ({ senderFrame }) => {
    if (trusted(senderFrame)) connect(senderFrame);
  });
  ipcMain.on(channels.menuReady, ({ sender, senderFrame }) => {
    if (trusted(senderFrame)) ready(sender, senderFrame);
  });
  ipcMain.on(channels.showingChat, ({ sender, senderFrame }, chat: unknown) => {
    if (trusted(senderFrame)) showing(sender, chat);
  });
}
