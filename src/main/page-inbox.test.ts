import { expect, test } from "vitest";
import { type InboxFrame, pageInbox } from "./page-inbox.ts";

function page() {
  const received: unknown[] = [];
  const frame: InboxFrame = {
    top: null,
    url: "app://zumo/",
    detached: false,
    isDestroyed: () => false,
    postMessage: (channel, message) => void received.push([channel, message]),
  };
  const state = { crashed: false };
  return { contents: { mainFrame: frame, isCrashed: () => state.crashed }, frame, received, state };
}

test("the newest link and the newest command wait for the page, and arrive once", () => {
  const inbox = pageInbox(() => true);
  const { contents, frame, received } = page();
  inbox.keepLink({ link: "zumo://old", outside: true });
  inbox.keepLink({ link: "zumo://new", outside: true });
  inbox.sendLink(contents);
  inbox.command(contents, "help.shortcuts");
  inbox.command(contents, "help.feedback");
  expect(inbox.runInPage(contents, "files.close")).toBe(false);
  expect(received).toEqual([]);
  inbox.ready(contents, frame);
  inbox.ready(contents, frame);
  expect(received).toEqual([
    ["app:open", { link: "zumo://new", outside: true }],
    ["menu:run", { id: "help.feedback" }],
  ]);
});

test("nothing is given to a document on its way out, nor lost when the page stays", () => {
  const inbox = pageInbox(() => true);
  const { contents, frame, received } = page();
  inbox.leaving(contents);
  // The old document may still be starting.
  inbox.ready(contents, frame);
  inbox.keepLink({ link: "zumo://a", outside: true });
  inbox.sendLink(contents);
  inbox.command(contents, "app.about");
  expect(received).toEqual([]);
  inbox.stays(contents);
  expect(received).toHaveLength(2);
});

test("a page that left its document, crashed or isn't ours gets nothing", () => {
  const { contents, frame, received, state } = page();
  const inbox = pageInbox(() => true);
  inbox.ready(contents, frame);
  state.crashed = true;
  inbox.command(contents, "app.about");
  state.crashed = false;
  inbox.left(contents);
  inbox.keepLink({ link: "zumo://a", outside: false });
  inbox.sendLink(contents);
  const strict = pageInbox(() => false);
  strict.ready(contents, frame);
  strict.command(contents, "app.about");
  expect(received).toEqual([]);
  inbox.ready(contents, frame);
  expect(received).toHaveLength(2);
});
