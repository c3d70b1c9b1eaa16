import { channels, type OpenedLink } from "~/src/shared/page-messages.ts";
import type { Frame } from "./page-address.ts";

export interface InboxFrame extends Frame {
  postMessage(channel: string, message: unknown): void;
}

export interface InboxContents {
  readonly mainFrame: InboxFrame;
  isCrashed(): boolean;
}

export interface PageInbox<Contents> {
  /** A page can take links and commands from now on; it gets what waited for it. */
  readonly ready: (contents: Contents, frame: InboxFrame) => void;
  /** The page goes to another document, which has to say again that it is ready. */
  readonly left: (contents: Contents) => void;
  /** Remembers the link for the next page that is ready. A newer link replaces it. */
  readonly keepLink: (link: OpenedLink) => void;
  readonly sendLink: (contents: Contents) => void;
  /** Runs a menu command in the page, or keeps it for the next page that is ready. */
  readonly command: (contents: Contents, id: string) => void;
  /** Runs a menu command now or not at all. */
  readonly runInPage: (contents: Contents, id: string) => boolean;
}

/** Delivers links and menu commands to pages, never before a page can take them. */
export function pageInbox<Contents extends InboxContents>(
  trusted: (frame: InboxFrame) => boolean,
): PageInbox<Contents> {
  const menuPages = new WeakMap<Contents, InboxFrame>();
  let pendingLink: OpenedLink | undefined;
  let pendingCommand: string | undefined;

  const readyFrame = (contents: Contents): InboxFrame | undefined => {
    const frame = contents.mainFrame;
    const isReady = trusted(frame) && menuPages.get(contents) === frame && !contents.isCrashed();
    return isReady ? frame : undefined;
  };

  const sendLink = (contents: Contents) => {
    const frame = pendingLink && readyFrame(contents);
    if (!frame) return;
    frame.postMessage(channels.openLink, pendingLink);
    pendingLink = undefined;
  };

  const runInPage = (contents: Contents, id: string) => {
    const frame = readyFrame(contents);
    frame?.postMessage(channels.runCommand, { id });
    return Boolean(frame);
  };

  return {
    ready(contents, frame) {
      menuPages.set(contents, frame);
      sendLink(contents);
      if (pendingCommand && runInPage(contents, pendingCommand)) pendingCommand = undefined;
    },
    left: (contents) => void menuPages.delete(contents),
    keepLink: (link) => void (pendingLink = link),
    sendLink,
    command(contents, id) {
      if (!runInPage(contents, id)) pendingCommand = id;
    },
    runInPage,
  };
}
