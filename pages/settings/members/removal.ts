import type { GetBillingResponse } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import {
  OrganizationRole,
  type OrganizationMember,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";

export type Payment = Pick<
  GetBillingResponse,
  "appStoreSubscriberId" | "appStoreReplacedSubscription" | "endsAt"
>;

type Member = Pick<OrganizationMember, "userId" | "role">;

/** What a press on a member's remove button leads to. */
export type RemovalStep = "ask" | "needs-admin" | "pays-for-plan";

/** An organization keeps an admin, and nobody goes on paying for a plan of people they aren't with. */
export function removalStep(
  userId: string,
  viewerId: string,
  members: readonly Member[],
  payment: Payment | undefined,
): RemovalStep {
  if (userId === viewerId) {
    const admins = members.filter(({ role }) => role === OrganizationRole.ADMIN);
    return admins.length === 1 && admins[0]?.userId === viewerId ? "needs-admin" : "ask";
  }
  return payment?.appStoreSubscriberId === userId && !payment.endsAt ? "pays-for-plan" : "ask";
}

/** Apple goes on charging the person for the organization's plan after they leave. */
export function paysThroughAppStore(viewerId: string, payment: Payment | undefined): boolean {
  return (
    !!payment && (payment.appStoreSubscriberId === viewerId || payment.appStoreReplacedSubscription !== "")
  );
}
