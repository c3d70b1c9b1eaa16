import { expect, test } from "vitest";
import type { ThisMacSummary } from "~/src/shared/engine-messages.ts";
import { trayMenu } from "./tray-menu.ts";

const mac: ThisMacSummary = {
  shown: true,
  runtime: "Connected to Zumo",
  drive: "",
  mounted: true,
  enable: false,
  background: "none",
  pending: "",
  error: "",
};
/** The menu as a person reads it: what can't be chosen stands in brackets. */
const read = (changes: Partial<ThisMacSummary>, restarting = false) =>
  trayMenu({ ...mac, ...changes }, restarting, { act: () => {}, open: () => {} })
    .filter((item) => item.type !== "separator")
    .map(({ label, enabled }) => (enabled === false ? `[${label}]` : label));

test("the menu-bar item offers what can be done", () => {
  expect(read({})).toEqual([
    "[Connected to Zumo]",
    "Open Zumo",
    "Open ~/Zumo",
    "Hide from Menu Bar",
    "Quit Zumo",
  ]);
  expect(
    read({ mounted: false, enable: true, drive: "Drive off", error: "It failed", background: "approval" }),
  ).toEqual([
    "[Connected to Zumo]",
    "[Drive off]",
    "[It failed]",
    "Open Zumo",
    "[Open ~/Zumo]",
    "Turn On the Drive in System Settings…",
    "Keep Connected After Quitting",
    "Allow in System Settings…",
    "Hide from Menu Bar",
    "Quit Zumo",
  ]);
  expect(read({ background: "next-login", pending: "Handing over…" }).slice(1)).toEqual([
    "[Handing over…]",
    "Open Zumo",
    "Open ~/Zumo",
    "[Keep Connected After Quitting]",
    "[In the background from your next login]",
    "Hide from Menu Bar",
    "Quit Zumo",
  ]);
});

test("while the engine restarts, only the app itself can be opened or quit", () => {
  const menu = read({ enable: true, drive: "Drive off", background: "approval" }, true);
  expect(menu.filter((label) => !label?.startsWith("["))).toEqual(["Open Zumo", "Quit Zumo"]);
  expect(menu[0]).toBe("[Restarting Zumo…]");
});
