/*
 * Tells a person who returns from a payment or from the payment portal where they stand, and
 * offers one button onward. The search parameters choose the words, while the session and the root
 * route's context choose where the button leads, so either can change without the other. No
 * payment is looked up here: the heading rests on the address alone.
 */
import { useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, useRouteContext } from "@tanstack/react-router";
import { sessionQuery } from "~/pages/api/queries.ts";
import { Button } from "~/pages/ui/button.tsx";
import { NarrowPage } from "~/pages/ui/narrow-page.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";

const route = getRouteApi("/billing/done");

/** Where a person lands after paying, or after a visit to the payment provider. */
export function BillingDonePage() {
  const { portal: fromPortal, credit } = route.useSearch();
  const { portal } = useRouteContext({ from: "__root__" });
  const session = useQuery(sessionQuery);
  // False until the session has loaded, so the link starts at "/" and moves to billing once a user
  // is known. Somebody who still needs onboarding gets there just when the root context's portal
  // is set.
  const mayOpenBilling = !!session.data?.user && (!session.data.needsOnboarding || portal);
  return (
    <NarrowPage>
      <PageHeading {...headingFor(fromPortal, credit)} />
      <Button
        round
        pending={session.isPending}
        render={<Link to={mayOpenBilling ? "/settings/organization/billing" : "/"} />}
      >
        {mayOpenBilling || session.isPending ? "Go to Billing" : "Go to Zumo"}
      </Button>
    </NarrowPage>
  );
}

function headingFor(fromPortal: boolean | undefined, credit: boolean | undefined) {
  // The order matters: with both flags set, the portal's words win over those for credits.
  if (fromPortal)
    return {
      title: "You can go back to Zumo",
      description: "What you changed in Stripe shows in Settings → Billing.",
    };
  if (credit)
    return {
      title: "Adding your credits",
      description:
        "They show in Settings → Billing once Stripe confirms the payment. You can go back to Zumo.",
    };
  return { title: "Payment received", description: "You can go back to Zumo." };
}
