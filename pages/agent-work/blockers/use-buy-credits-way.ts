/*
 * Swaps buyCreditsWay for upgradeWay when billing says credits can't be bought, and hands back
 * whatever else it is given unchanged.
 */
import { useQuery } from "@tanstack/react-query";
import { billingQuery } from "~/pages/api/credits.ts";
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import { buyCreditsWay, upgradeWay, type Way } from "~/pages/base/ways.ts";

/** Leads to a bigger plan where the organization can't buy credits. */
export function useBuyCreditsWay<Given extends Way | undefined>(way: Given): Given | Way {
  const organizationId = useActiveOrganizationId();
  const isBuying = way === buyCreditsWay;
  const { data } = useQuery({
    ...billingQuery(isBuying ? organizationId : ""),
    notifyOnChangeProps: ["data"],
  });
  // While billing is loading, data is undefined and the given way stands.
  return isBuying && data?.canBuyCredit === false ? upgradeWay : way;
}
