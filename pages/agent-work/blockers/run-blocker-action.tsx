import { Link } from "@tanstack/react-router";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { AskAdminButton } from "./ask-admin.tsx";
import { useAskForCredits } from "./ask-for-credits.ts";
import { useBuyCreditsWay } from "./use-buy-credits-way.ts";
import { buyCreditsWay, type Way } from "./ways.ts";

/** Leads to where the person can mend what stopped the agent, or asks who can. */
export function RunBlockerAction({ way }: { readonly way: Way }) {
  const credits = useAskForCredits(way === buyCreditsWay);
  const { to, label } = useBuyCreditsWay(way);
  if (credits.asks) return <AskAdminButton credits={credits} />;
  return (
    <Link to={to} className={buttonVariants({ variant: "primary", size: "xs" })}>
      {label}
    </Link>
  );
}
