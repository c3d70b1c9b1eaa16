import { useQuery } from "@tanstack/react-query";
import { Link } from "@tanstack/react-router";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import type { PlanOffer } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { billingQuery } from "~/pages/api/credits.ts";
import { organizationsQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { buttonVariants } from "~/pages/ui/button.tsx";

interface PlanOfferButtonProps {
  readonly workspaceId: string;
  readonly offer: PlanOffer;
}

/** Leads an admin to the plan that the agent suggested, when it gives more than theirs. */
export function PlanOfferButton({ workspaceId, offer }: PlanOfferButtonProps) {
  const { data: organizationId = "" } = useQuery({
    ...workspacesQuery,
    select: ({ workspaces }) => workspaces.find(({ id }) => id === workspaceId)?.organizationId ?? "",
  });
  const { data: isAdmin = false } = useQuery({
    ...organizationsQuery,
    select: ({ organizations }) =>
      organizations.find(({ id }) => id === organizationId)?.role === OrganizationRole.ADMIN,
  });
  const { data: billing } = useQuery(billingQuery(isAdmin ? organizationId : ""));
  const creditsOf = (plan: string) => billing?.plans.find(({ id }) => id === plan)?.creditMicros ?? 0n;
  if (!billing || creditsOf(offer.plan) <= creditsOf(billing.plan)) return null;
  return (
    <div>
      <Link
        to="/settings/organization/billing"
        search={{ plan: offer.plan }}
        className={buttonVariants({ variant: "primary", size: "sm", round: true })}
      >
        Upgrade to {offer.name}
      </Link>
    </div>
  );
}
