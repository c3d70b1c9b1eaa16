import { mkdtempSync, readdirSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { type QueueFrame, pageQueue } from "./page-queue.ts";

let data: string;
let file: string;

beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), "zumo-queue-"));
  file = join(data, "replies.json");
});

afterEach(() => rmSync(data, { recursive: true }));

function page() {
  const received: unknown[] = [];
  const frame: QueueFrame = {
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
  const queue = pageQueue(() => true, file);
  const { contents, frame, received } = page();
  queue.keepLink({ link: "zumo://old", outside: true });
  queue.keepLink({ link: "zumo://new", outside: true });
  queue.sendLink(contents);
  queue.command(contents, "help.shortcuts");
  queue.command(contents, "help.feedback");
  expect(queue.runInPage(contents, "files.close")).toBe(false);
  expect(received).toEqual([]);
  queue.ready(contents, frame);
  queue.ready(contents, frame);
  expect(received).toEqual([
    ["app:open", { link: "zumo://new", outside: true }],
    ["menu:run", { id: "help.feedback" }],
  ]);
});

test("every reply that didn't arrive waits for the page, whatever links come", () => {
  const queue = pageQueue(() => true, file);
  const { contents, frame, received } = page();
  const [first, second] = ["One", "Two"].map((reply) => ({ link: "zumo://chat", reply }));
  queue.giveBack(undefined, first!);
  queue.giveBack(contents, second!);
  queue.keepLink({ link: "zumo://new", outside: true });
  expect(received).toEqual([]);
  queue.ready(contents, frame);
  queue.ready(contents, frame);
  expect(received).toEqual([
    ["app:unsent-reply", first],
    ["app:unsent-reply", second],
    ["app:open", { link: "zumo://new", outside: true }],
  ]);
});

test("a reply that no page took before the app quit waits for the next start's page", () => {
  const reply = { link: "zumo://chat", reply: "Thanks" };
  pageQueue(() => true, file).giveBack(undefined, reply);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  const { contents, frame, received } = page();
  pageQueue(() => true, file).ready(contents, frame);
  expect(received).toEqual([["app:unsent-reply", reply]]);
  expect(readdirSync(data)).toEqual([]);
});

test("nothing is given to a document on its way out, nor lost when the page stays", () => {
  const queue = pageQueue(() => true, file);
  const { contents, frame, received } = page();
  queue.leaving(contents);
  // The old document may still be starting.
  queue.ready(contents, frame);
  queue.keepLink({ link: "zumo://a", outside: true });
  queue.sendLink(contents);
  queue.command(contents, "app.about");
  expect(received).toEqual([]);
  queue.stays(contents);
  expect(received).toHaveLength(2);
});

test("a page that left its document, crashed or isn't ours gets nothing", () => {
  const { contents, frame, received, state } = page();
  const queue = pageQueue(() => true, file);
  queue.ready(contents, frame);
  state.crashed = true;
  queue.command(contents, "app.about");
  state.crashed = false;
  queue.left(contents);
  queue.keepLink({ link: "zumo://a", outside: false });
  queue.sendLink(contents);
  const strict = pageQueue(() => false, file);
  strict.ready(contents, frame);
  strict.command(contents, "app.about");
  expect(received).toEqual([]);
  queue.ready(contents, frame);
  expect(received).toHaveLength(2);
});
