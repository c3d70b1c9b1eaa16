import { Link } from "@tanstack/react-router";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { AskAdminButton } from "./ask-admin.tsx";
import { useAskForCredits } from "./ask-for-credits.ts";
import { useBuyCreditsWay } from "./use-buy-credits-way.ts";
import { buyCreditsWay, type Way } from "~/pages/base/ways.ts";

interface RunBlockerActionProps {
  readonly way: Way;
  readonly size?: "xs" | "sm";
}

/** Leads to where the person can mend what stopped the agent, or asks who can. */
export function RunBlockerAction({ way, size = "xs" }: RunBlockerActionProps) {
  const credits = useAskForCredits(way === buyCreditsWay);
  const { to, label } = useBuyCreditsWay(way);
  if (credits.asks) return <AskAdminButton credits={credits} size={size} />;
  return (
    <Link to={to} className={buttonVariants({ variant: "primary", size })}>
      {label}
    </Link>
  );
}
