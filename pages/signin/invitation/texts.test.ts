/*
 * Pins the wording of an invitation: its expiry in calendar days, and its line with and without
 * the optional parts.
 */
import { expect, test } from "vitest";
import { invitationExpiryText, invitationLine } from "./texts.ts";

/**
 * Ten minutes before midnight, so that 40 minutes later is already tomorrow, and 9 January is ten
 * days off across the new year.
 */
const now = new Date(2026, 11, 30, 23, 50).getTime();

test.each([
  [new Date(2026, 11, 31, 0, 30), "Expires tomorrow"],
  [new Date(2027, 0, 9, 1), "Expires in 10 days"],
  [new Date(2026, 11, 30, 1), "Expires today"],
  [new Date(2026, 11, 28), "Expires today"],
])("%s", (expiresAt, text) => {
  expect(invitationExpiryText(expiresAt.getTime(), now)).toBe(text);
});

test.each([
  [["Ada", true, "Film, Sound"], "\u2068Ada\u2069 invited you to \u2068Film, Sound\u2069 as an admin"],
  [["", false, ""], "You were invited as a member"],
] as const)("%j", (facts, line) => {
  expect(invitationLine(facts[0], facts[1], facts[2])).toBe(line);
});
