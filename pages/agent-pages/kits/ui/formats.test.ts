/*
 * Pins down the wording and the rounding limits of prices, durations, clock times and file sizes.
 */
import { expect, test } from "vitest";
import { byteSize, clockTime, duration, money, price } from "./formats.ts";

test.each([
  [undefined, "free"],
  [0, "free"],
  [0.0004, "under 1 credit"],
  [0.0005, "1 credit"],
  [0.0015, "2 credits"],
  [1.0005, "1,001 credits"],
  [1.5, "1,500 credits"],
  [[0.5, 1.2], "500 to 1,200 credits"],
  [[0, 0.002], "Up to 2 credits"],
  [[0.0004, 0.0006], "Up to 1 credit"],
  [[0.0012, 0.0012], "1 credit"],
] as const)("prices %s as %s", (usd, text) => {
  expect(price(usd)).toBe(text);
});

// The pairs sit on both sides of a limit: 2.999 is within half a cent of 3 and loses its cents,
// while 2.994 keeps them.
test.each([
  [money(2.999), "$3"],
  [money(2.994), "$2.99"],
  [money(1234.5), "$1,234.50"],
  [duration(59.4), "59 s"],
  [duration(59.5), "1 min"],
  [duration(3725), "62 min 5 s"],
  [clockTime(-3), "0:00"],
  [clockTime(61.9), "1:01"],
  [byteSize(999_999), "1000 KB"],
  [byteSize(1_000_000), "1.0 MB"],
])("writes %s", (written, text) => {
  expect(written).toBe(text);
});
