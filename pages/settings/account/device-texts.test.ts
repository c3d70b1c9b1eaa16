/*
 * Pins down the texts for a signed-in device: its name for several kinds of client, with and
 * without details, and the line on its activity around the one-hour limit.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import { ClientKind, SignedInDeviceSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { deviceActivity, deviceName } from "./device-texts.ts";

// Each row sets just the fields that matter; create fills in the defaults for the rest, so the
// last row is a device whose client is unspecified.
test.each([
  [{ client: ClientKind.BROWSER, browser: "Firefox", operatingSystem: "Windows" }, "Firefox on Windows"],
  [{ client: ClientKind.BROWSER, operatingSystem: "macOS" }, "Web browser on macOS"],
  [{ client: ClientKind.BROWSER, browser: "Firefox" }, "Firefox"],
  [{ client: ClientKind.IOS, model: "iPad" }, "Zumo on iPad"],
  [{ client: ClientKind.IOS }, "Zumo iOS app"],
  [{}, "Unknown device"],
])("%o is called %s", (device, name) => {
  expect(deviceName(create(SignedInDeviceSchema, device))).toBe(name);
});

test("another device tells when it was last used, this one only since when it is signed in", () => {
  // A fixed time, so that the ages below don't depend on when the test runs.
  const now = Date.UTC(2030, 0, 31, 12);
  const hourMs = 3_600_000;
  const activityOf = (usedMsAgo: number, current = false) =>
    deviceActivity(
      create(SignedInDeviceSchema, {
        current,
        lastUsedAt: timestampFromMs(now - usedMsAgo),
        signedInAt: timestampFromMs(now),
      }),
      now,
    );
  // One millisecond under an hour still counts as the last hour; a full hour, on the next line,
  // doesn't.
  expect(activityOf(hourMs - 1)).toMatch(/^Active in the last hour · Signed in /);
  expect(activityOf(hourMs)).toMatch(/^Last active 1 hour ago · Signed in /);
  expect(activityOf(0, true)).toMatch(/^Signed in /);
});
