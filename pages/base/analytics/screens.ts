/*
 * Translates a path into a screen and a file name into a file kind, so that events carry a fixed
 * set of values in place of raw text. Both search an ordered table for the first prefix that fits,
 * so a longer prefix must stand above a shorter one that covers it:
 * "/settings/organization/billing" before "/settings/organization", and that before "/settings".
 */
import { AnalyticsFileKind, Screen } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { mimeTypeFromName } from "../file-types.ts";

/** The first prefix that fits counts. */
const screensByPrefix: readonly (readonly [string, Screen])[] = [
  ["/settings/organization/billing", Screen.SETTINGS_BILLING],
  ["/settings/billing", Screen.SETTINGS_BILLING],
  ["/settings/organization/people", Screen.SETTINGS_MEMBERS],
  ["/settings/organization/usage", Screen.SETTINGS_USAGE],
  ["/settings/usage", Screen.SETTINGS_USAGE],
  ["/settings/organization/provider-keys", Screen.SETTINGS_PROVIDER_KEYS],
  ["/settings/organization", Screen.SETTINGS_ORGANIZATION],
  ["/settings/account", Screen.SETTINGS_ACCOUNT],
  ["/settings", Screen.SETTINGS],
  ["/onboarding", Screen.ONBOARDING],
  ["/computers", Screen.COMPUTERS],
  ["/sessions/", Screen.TASK],
];

/**
 * Without a sign-in, only the login page has a screen. UNSPECIFIED holds back the queue's launch
 * event until a real screen follows.
 */
export function screenOfPath(path: string, isSignedIn: boolean): Screen {
  if (path === "/login") return Screen.SIGN_IN;
  if (!isSignedIn) return Screen.UNSPECIFIED;
  if (path === "/") return Screen.CHAT;
  // The bare list is matched whole; "/sessions/abc" goes on to the table and gives TASK.
  if (path === "/sessions" || path === "/sessions/") return Screen.TASKS;
  return screensByPrefix.find(([prefix]) => path.startsWith(prefix))?.[1] ?? Screen.UNSPECIFIED;
}

/**
 * "text/html" must precede "text/", or pages would count as plain text.
 */
const kindsByMimePrefix: readonly (readonly [string, AnalyticsFileKind])[] = [
  ["image/", AnalyticsFileKind.IMAGE],
  ["video/", AnalyticsFileKind.VIDEO],
  ["audio/", AnalyticsFileKind.AUDIO],
  ["model/", AnalyticsFileKind.MODEL],
  ["application/pdf", AnalyticsFileKind.PDF],
  ["text/html", AnalyticsFileKind.PAGE],
  ["text/", AnalyticsFileKind.TEXT],
  ["application/json", AnalyticsFileKind.TEXT],
];

export function exportKindOfMime(fileName: string): AnalyticsFileKind {
  const type = mimeTypeFromName(fileName);
  return kindsByMimePrefix.find(([prefix]) => type.startsWith(prefix))?.[1] ?? AnalyticsFileKind.OTHER;
}
