import { expect, test } from "vitest";
import { isIosDevice } from "./ios-device.ts";

test.each([
  ["Mozilla/5.0 (iPhone; CPU iPhone OS 26_0)", "iPhone", 5, true],
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", "MacIntel", 5, true],
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", "MacIntel", 0, false],
  ["Mozilla/5.0 (Windows NT 10.0)", "Win32", 10, false],
])("%s, %s with %i touch points: %s", (userAgent, platform, maxTouchPoints, expected) => {
  expect(isIosDevice({ userAgent, platform, maxTouchPoints })).toBe(expected);
});
