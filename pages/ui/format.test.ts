import { describe, expect, test } from "vitest";
import {
  formatAboutDuration,
  formatBytes,
  formatCreditPrice,
  formatDuration,
  formatMinutesFromNow,
  formatRelativeTime,
  type Range,
} from "./format.ts";

/** Numbers are joined to their units by a no-break space; the cases spell it "_". */
const shown = (text: string) => text.replaceAll("\u00a0", "_");

test.each<[number | Range, string]>([
  [0, "free"],
  [0.0004, "under_1_credit"],
  [0.001, "1_credit"],
  [0.45, "450_credits"],
  [1.0005, "1,001_credits"],
  [[0.25, 1.05], "250 to 1,050_credits"],
  [[0.5, 0.5], "500_credits"],
  [[0.2498, 0.2502], "250_credits"],
  [[0, 0.0004], "under_1_credit"],
])("a price of %j dollars reads %s", (price, text) => {
  expect(shown(formatCreditPrice(price))).toBe(text);
});

test.each([
  [4.5, "4.5_s"],
  [59.94, "59.9_s"],
  [59.95, "1_min"],
  [65, "1_min 5_s"],
  [119.6, "2_min"],
  [3600, "60_min"],
])("%d seconds last %s", (seconds, text) => {
  expect(shown(formatDuration(seconds))).toBe(text);
});

test.each<[number | Range, string]>([
  [0.2, "about 1_s"],
  [89, "about 1_min"],
  [90, "about 2_min"],
  [[480, 720], "about 8 to 12_min"],
  [[20, 40], "about 20_s"],
])("%j seconds are %s", (seconds, text) => {
  expect(shown(formatAboutDuration(seconds))).toBe(text);
});

test.each([
  [1, "in 1 minute"],
  [61, "in 2 minutes"],
  [50 * 60, "in about an hour"],
  [90 * 60, "in about 2 hours"],
])("%d seconds ahead is %s", (seconds, text) => {
  expect(formatMinutesFromNow(seconds)).toBe(text);
});

describe("an instant", () => {
  const minute = 60_000;
  test.each([
    [-5 * minute, "1 minute ago"],
    [10_000, "1 minute ago"],
    [59 * minute, "59 minutes ago"],
    [60 * minute, "1 hour ago"],
    [24 * 60 * minute, "yesterday"],
    [36 * 60 * minute, "yesterday"],
    [37 * 60 * minute, "2 days ago"],
  ])("%d ms old reads %s", (age, text) => {
    const now = Date.UTC(2030, 0, 1);
    expect(formatRelativeTime(new Date(now - age), now)).toBe(text);
  });
});

test.each<[number | bigint, string]>([
  [0, "0_B"],
  [1023, "1,023_B"],
  [1536n, "1.5_KB"],
  [1_048_575, "1,024_KB"],
  [2 * 1024 ** 5, "2,048_TB"],
])("%s bytes read %s", (size, text) => {
  expect(shown(formatBytes(size))).toBe(text);
});
