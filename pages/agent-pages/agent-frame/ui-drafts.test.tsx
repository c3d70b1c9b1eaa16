import { fromJson } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import { beforeEach, expect, test, vi } from "vitest";
import {
  isUnsent,
  markUiDraftSent,
  markUiDraftUnsent,
  newestUnsentUiDraft,
  readUiDraft,
  saveUiDraft,
  uiDraftKey,
} from "./ui-drafts.ts";

const brief = uiDraftKey("r1", "/apps/brief.html");

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: 1000 });
  return () => vi.useRealTimers();
});

test("a change after a message took the draft along goes with the next one", () => {
  const pages = new Set(["/apps/brief.html"]);
  saveUiDraft(brief, { name: "Kiln" });
  vi.setSystemTime(2000);
  const taken = newestUnsentUiDraft("r1", pages)!;
  saveUiDraft(brief, { name: "Kiln & Co" });
  markUiDraftSent(taken.key, taken.at);
  markUiDraftSent(brief, 500);
  expect(newestUnsentUiDraft("r1", pages)).toMatchObject({
    ui: "/apps/brief.html",
    value: { name: "Kiln & Co" },
  });
  expect(newestUnsentUiDraft("r1", new Set(["/other.html"]))).toBeUndefined();
  expect(newestUnsentUiDraft("", pages)).toBeUndefined();
  markUiDraftSent(brief, newestUnsentUiDraft("r1", pages)!.at);
  expect(newestUnsentUiDraft("r1", pages)).toBeUndefined();
  // Somebody has set the clock back.
  vi.setSystemTime(1500);
  saveUiDraft(brief, { name: "Kiln" });
  expect(newestUnsentUiDraft("r1", pages)).toMatchObject({ value: { name: "Kiln" } });
});

test("what a message took along waits again when it is taken back, unless it has changed", () => {
  const isWaiting = () => isUnsent(readUiDraft(brief)!);
  // The service may give the names in another order.
  const taken = fromJson(ValueSchema, { size: { high: 2, wide: 1 }, name: "Kiln" });
  saveUiDraft(brief, { name: "Kiln", size: { wide: 1, high: 2 } });
  markUiDraftSent(brief, 1000);
  vi.setSystemTime(2000);
  const { at } = markUiDraftUnsent("r1", "/apps/brief.html", taken)!;
  expect(isWaiting()).toBe(true);
  markUiDraftSent(brief, at);
  expect(isWaiting()).toBe(false);

  vi.setSystemTime(3000);
  saveUiDraft(brief, { name: "Kiln & Co" });
  markUiDraftSent(brief, 3000);
  vi.setSystemTime(4000);
  markUiDraftUnsent("r1", "/apps/brief.html", taken);
  expect(isWaiting()).toBe(false);
});

test("the thirty newest drafts stay, and what can't be read is none", () => {
  localStorage.setItem(uiDraftKey("r1", "broken"), "{");
  // Nothing could be done with it, and the messages that take it along would fail.
  const nested = `${"[".repeat(99)}${"]".repeat(99)}`;
  localStorage.setItem(uiDraftKey("r1", "nested"), `{"value":${nested},"at":9000,"sent":0}`);
  expect(newestUnsentUiDraft("r1", new Set(["broken", "nested"]))).toBeUndefined();
  for (let page = 0; page < 31; page++) {
    vi.setSystemTime(1000 + page);
    saveUiDraft(uiDraftKey("r1", `${page}`), page);
  }
  saveUiDraft(uiDraftKey("r1", "1"), "again");
  expect([0, 1, 2, 30].map((page) => readUiDraft(uiDraftKey("r1", `${page}`))?.value)).toEqual([
    undefined,
    "again",
    2,
    30,
  ]);
});
