/*
 * Picks one control for a way: asking an admin, buying credits, or a link to another screen.
 * Asking is checked first, so it wins over buying.
 */
import { Link } from "@tanstack/react-router";
import { buyCreditsWay, type Way } from "~/pages/base/ways.ts";
import { useBuyCredits } from "~/pages/settings/billing/use-buy-credits.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { AskAdminButton } from "./ask-admin.tsx";
import { useAskForCredits } from "./ask-for-credits.ts";
import { useBuyCreditsWay } from "./use-buy-credits-way.ts";

interface RunBlockerActionProps {
  readonly way: Way;
  readonly size?: "xs" | "sm";
}

/** Sells credits, asks who can buy some, or leads to where the person can mend what stopped the agent. */
export function RunBlockerAction({ way, size = "xs" }: RunBlockerActionProps) {
  // Compared by identity: an equal copy of buyCreditsWay wouldn't count as buying credits.
  const credits = useAskForCredits(way === buyCreditsWay);
  const { buys, buy, dialog } = useBuyCredits(way === buyCreditsWay);
  // May swap in the upgrade way, so the target and label must come from here and not from the way
  // given.
  const { to, label } = useBuyCreditsWay(way);
  if (credits.asks) return <AskAdminButton credits={credits} size={size} />;
  if (buys)
    return (
      <>
        <Button size={size} onClick={buy}>
          {label}
        </Button>
        {dialog}
      </>
    );
  return (
    <Button size={size} render={<Link to={to} />}>
      {label}
    </Button>
  );
}
