/*
 * Runs removalStep through a table of cases, with ada as the viewer except where ben leaves by
 * himself.
 */
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { type Payment, removalStep } from "./removal.ts";

const { ADMIN, MEMBER } = OrganizationRole;
const oneAdmin = [
  { userId: "ada", role: ADMIN },
  { userId: "ben", role: MEMBER },
];
/**
 * A second admin is what lets ada leave.
 */
const twoAdmins = [...oneAdmin, { userId: "cleo", role: ADMIN }];
/**
 * Ben pays and no end is set, so removing him is held back, while his own leaving is not.
 */
const renewing: Payment = { appStoreSubscriberId: "ben", appStoreReplacedSubscription: "" };
/**
 * Only the presence of an end counts: even a timestamp of zero milliseconds is an object and
 * therefore truthy.
 */
const ending: Payment = { ...renewing, endsAt: timestampFromMs(0) };

// The columns are title, person to remove, viewer, members, payment and expected step.
test.each([
  ["the only admin leaves", "ada", "ada", oneAdmin, undefined, "needs-admin"],
  ["one of two admins leaves", "ada", "ada", twoAdmins, undefined, "ask"],
  ["a member leaves beside one admin", "ben", "ben", oneAdmin, renewing, "ask"],
  ["whoever pays for the plan is removed", "ben", "ada", oneAdmin, renewing, "pays-for-plan"],
  ["whoever cancelled their payment is removed", "ben", "ada", oneAdmin, ending, "ask"],
  ["somebody else is removed", "cleo", "ada", twoAdmins, renewing, "ask"],
] as const)("%s", (_case, userId, viewerId, members, payment, step) => {
  expect(removalStep(userId, viewerId, members, payment)).toBe(step);
});
