/*
 * Opens a window in a running Chromium and gathers what is needed to drive its page: a session,
 * the target, the window and the main frame. The target has to exist before the session and window
 * can be looked up, and those come before the frame tree and the size.
 */
import type { Chromium } from "./chromium.ts";
import type { Devtools, DevtoolsSession } from "./devtools.ts";

/** A window's page as Chromium knows it. */
export interface Page {
  readonly chromium: Chromium;
  readonly session: DevtoolsSession;
  readonly targetId: string;
  readonly windowId: number;
  readonly mainFrameId: string;
}

interface PagePlace {
  readonly width: number;
  readonly height: number;
  readonly left?: number;
  readonly top?: number;
}

export async function openPage(chromium: Chromium, { width, height, left, top }: PagePlace): Promise<Page> {
  const { devtools } = chromium;
  const place = { width, height, ...(left !== undefined && top !== undefined && { left, top }) };
  const targetId = chromium.startupPage ?? (await newPage(devtools, place));
  // Cleared with no wait after a startup page was read, so two overlapping calls can't both take
  // it; later calls open new windows.
  chromium.startupPage = undefined;
  const [session, { windowId }] = await Promise.all([
    devtools.attach(targetId),
    devtools.send("Browser.getWindowForTarget", { targetId }),
  ]);
  // A size that can't be set is ignored, while a missing frame tree fails the opening.
  const [{ frameTree }] = await Promise.all([
    session.send("Page.getFrameTree"),
    // The window's own size counts the browser's frame around the page.
    devtools.send("Browser.setContentsSize", { windowId, width, height }).catch(() => {}),
  ]);
  return { chromium, session, targetId, windowId, mainFrameId: frameTree.frame.id };
}

async function newPage(devtools: Devtools, place: PagePlace): Promise<string> {
  const { targetId } = await devtools.send("Target.createTarget", {
    url: "about:blank",
    newWindow: true,
    ...place,
  });
  return targetId;
}
