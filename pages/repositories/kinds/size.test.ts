/*
 * Checks rounding at the borders between units: 999,600 bytes would round to 1000 KB, so they read
 * 1 MB.
 */
import { expect, test } from "vitest";
import { formatSizeDecimal } from "./size.ts";

test.each([
  [undefined, "—"],
  [999, "999 B"],
  [999_400, "999 KB"],
  [999_600, "1 MB"],
  [999_949_999, "999.9 MB"],
  [999_960_000n, "1 GB"],
  [1_234_567_890, "1.2 GB"],
])("%s bytes read as %s, never as a thousand of a smaller unit", (bytes, text) => {
  expect(formatSizeDecimal(bytes)).toBe(text);
});
