import { buyCreditsWay, type Way } from "~/pages/base/ways.ts";
import { useBuyCredits } from "~/pages/settings/billing/use-buy-credits.tsx";
import { useBuyCreditsWay } from "./use-buy-credits-way.ts";

/** What the notice of a failure offers: credits right there, or the screen where its cause can be mended. */
export function useWayOut(given: Way | undefined) {
  const { buys, buy, dialog } = useBuyCredits(given === buyCreditsWay);
  const way = useBuyCreditsWay(given);
  return { offer: buys ? { retry: buy, retryLabel: buyCreditsWay.label } : { way }, dialog };
}
