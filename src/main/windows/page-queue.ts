import { channels, type OpenedLink, type UnsentReply } from "~/packages/agreed/page-messages.ts";
import type { Frame } from "./page-address.ts";
import { readReplies, writeReplies } from "./waiting-replies.ts";

export interface QueueFrame extends Frame {
  postMessage(channel: string, message: unknown): void;
}

interface QueueContents {
  readonly mainFrame: QueueFrame;
  isCrashed(): boolean;
}

interface PageQueue<Contents> {
  /** A page can take links and commands from now on; it gets what waited for it. */
  readonly ready: (contents: Contents, frame: QueueFrame) => void;
  /** The page is on its way to another document: what comes now waits for that one. */
  readonly leaving: (contents: Contents) => void;
  /** The page was kept where it is. */
  readonly stays: (contents: Contents) => void;
  /** Another document is there, which has to say again that it is ready. */
  readonly left: (contents: Contents) => void;
  /** Remembers the link for the next page that is ready. A newer link replaces it. */
  readonly keepLink: (link: OpenedLink) => void;
  readonly sendLink: (contents: Contents) => void;
  /** Hands the reply to the page, or keeps it for the next one that is ready. */
  readonly giveBack: (contents: Contents | undefined, reply: UnsentReply) => void;
  /** Runs a menu command in the page, or keeps it for the next page that is ready. */
  readonly command: (contents: Contents, id: string) => void;
  /** Runs a menu command now or not at all. */
  readonly runInPage: (contents: Contents, id: string) => boolean;
}

/**
 * Delivers links, menu commands and unsent replies to pages, never before a page can take them. Replies wait in a file:
 * the app may quit first.
 */
export function pageQueue<Contents extends QueueContents>(
  trusted: (frame: QueueFrame) => boolean,
  repliesFile: string,
): PageQueue<Contents> {
  const menuPages = new WeakMap<Contents, QueueFrame>();
  const leaving = new WeakSet<Contents>();
  let pendingLink: OpenedLink | undefined;
  let pendingCommand: string | undefined;
  let pendingReplies = readReplies(repliesFile);

  const readyFrame = (contents: Contents): QueueFrame | undefined => {
    const frame = contents.mainFrame;
    const isReady = menuPages.get(contents) === frame && !leaving.has(contents) && !contents.isCrashed();
    return isReady && trusted(frame) ? frame : undefined;
  };

  const sendLink = (contents: Contents) => {
    const frame = pendingLink && readyFrame(contents);
    if (!frame) return;
    frame.postMessage(channels.openLink, pendingLink);
    pendingLink = undefined;
  };

  const letWait = (replies: readonly UnsentReply[]) => {
    pendingReplies = replies;
    writeReplies(repliesFile, replies);
  };

  const sendReplies = (contents: Contents) => {
    const frame = pendingReplies.length > 0 && readyFrame(contents);
    if (!frame) return;
    for (const reply of pendingReplies) frame.postMessage(channels.unsentReply, reply);
    letWait([]);
  };

  const runInPage = (contents: Contents, id: string) => {
    const frame = readyFrame(contents);
    frame?.postMessage(channels.runCommand, { id });
    return Boolean(frame);
  };

  const deliver = (contents: Contents) => {
    sendReplies(contents);
    sendLink(contents);
    if (pendingCommand && runInPage(contents, pendingCommand)) pendingCommand = undefined;
  };

  return {
    ready(contents, frame) {
      menuPages.set(contents, frame);
      deliver(contents);
    },
    leaving: (contents) => void leaving.add(contents),
    stays(contents) {
      leaving.delete(contents);
      deliver(contents);
    },
    left(contents) {
      leaving.delete(contents);
      menuPages.delete(contents);
    },
    keepLink: (link) => void (pendingLink = link),
    sendLink,
    giveBack(contents, reply) {
      letWait([...pendingReplies, reply]);
      if (contents) sendReplies(contents);
    },
    command(contents, id) {
      if (!runInPage(contents, id)) pendingCommand = id;
    },
    runInPage,
  };
}
