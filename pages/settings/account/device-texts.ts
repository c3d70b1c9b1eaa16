/*
 * Words a signed-in device for people: what to call it, and when it was used and signed in. Both
 * functions leave out details that are missing instead of showing gaps.
 */
import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { ClientKind, type SignedInDevice } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { dateFormat } from "~/pages/base/date-format.ts";
import { formatRelativeTime } from "~/pages/ui/format.ts";

const mediumDate = dateFormat({ dateStyle: "medium" });
const hourMs = 3_600_000;

export function deviceName({ client, browser, operatingSystem, model }: SignedInDevice): string {
  switch (client) {
    case ClientKind.BROWSER:
      // Firefox without a system gives "Firefox"; macOS without a browser gives "Web browser on
      // macOS".
      return [browser || "Web browser", operatingSystem].filter(Boolean).join(" on ");
    case ClientKind.DESKTOP:
      return "Zumo desktop app";
    case ClientKind.IOS:
      return model ? `Zumo on ${model}` : "Zumo iOS app";
    case ClientKind.CLI:
      return "Zumo command line";
    case ClientKind.UNSPECIFIED:
    // Also catches a kind of client that a newer server may send and this code doesn't know.
    default:
      return "Unknown device";
  }
}

/** When it was used and signed in, as of the time the list was fetched. */
export function deviceActivity({ current, lastUsedAt, signedInAt }: SignedInDevice, now: number): string {
  // At 3,599,999 ms this is true, at 3,600,000 it is false. A time slightly ahead of now gives a
  // negative age and counts as just used.
  const wasJustUsed = lastUsedAt && now - timestampMs(lastUsedAt) < hourMs;
  const use =
    lastUsedAt &&
    (wasJustUsed
      ? "Active in the last hour"
      : `Last active ${formatRelativeTime(timestampDate(lastUsedAt), now)}`);
  const signIn = signedInAt && `Signed in ${mediumDate(timestampDate(signedInAt))}`;
  // The current device skips its use, as it is in use now. The filter drops false and undefined,
  // so no stray separator is left.
  return [!current && use, signIn].filter(Boolean).join(" · ");
}
