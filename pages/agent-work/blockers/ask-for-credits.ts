/*
 * Works out whether a person has to ask an admin for credits, and sends that request. The lookups
 * form a chain: membership decides whether the billing query gets the organization's id, and
 * billing decides whether the wallet query does. The flash and the request state then report how
 * the asking went.
 */
import { useQuery } from "@tanstack/react-query";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { walletClient } from "~/pages/api/clients/wallet.ts";
import { billingQuery, walletQuery } from "~/pages/api/credits.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { organizationsQuery } from "~/pages/api/queries.ts";
import { useRequest } from "~/pages/api/use-request.ts";
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import { useFlash } from "~/pages/ui/hooks.ts";
import { toast } from "~/pages/ui/toast.tsx";

/** How a person who can't buy credits gets some. */
export interface CreditsAsk {
  /** The person has to ask an admin. */
  readonly asks: boolean;
  /** The admins have just been asked. */
  readonly asked: boolean;
  readonly asking: boolean;
  readonly ask: (onAsked?: () => void) => Promise<void>;
}

const askedMs = 6000;

export function useAskForCredits(enabled: boolean): CreditsAsk {
  const organizationId = useActiveOrganizationId();
  const { data: isMember = false } = useQuery({
    ...organizationsQuery,
    enabled: enabled && organizationsQuery.enabled,
    // An admin, or someone whose list lacks the active organization, comes out false here.
    select: ({ organizations }) =>
      organizations.some(({ id, role }) => id === organizationId && role !== OrganizationRole.ADMIN),
  });
  const mayAsk = enabled && isMember;
  const billing = useQuery(billingQuery(mayAsk ? organizationId : ""));
  // Strictly false, so billing that hasn't loaded doesn't count as a refusal.
  const cannotBuy = mayAsk && billing.data?.canBuyCredit === false;
  const wallet = useQuery(walletQuery(cannotBuy ? organizationId : ""));
  const [asked, showAsked] = useFlash(askedMs);
  const { isPending, start } = useRequest({
    about: ["ask-for-credits", organizationId],
    send: () => walletClient.askForCredits({ organizationId }),
    onError: (error) => toast.error(errorMessage(error)),
  });
  // Needs a loaded balance: 0n asks, 1n doesn't, and an undefined wallet doesn't either.
  return {
    asks: cannotBuy && wallet.data !== undefined && wallet.data.balanceMicros <= 0n,
    asked,
    asking: isPending,
    async ask(onAsked) {
      // A falsy result ends it here, with no flash and no onAsked.
      if (!(await start())) return;
      showAsked();
      onAsked?.();
    },
  };
}
