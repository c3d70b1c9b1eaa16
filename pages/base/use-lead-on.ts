import { useNavigate, useRouter, useRouterState } from "@tanstack/react-router";
import { useEffect, useEffectEvent } from "react";

/**
 * Lets a page lead people on to where they belong, anew with each arrival at it. Whoever is on their way elsewhere already,
 * as by a link from another program, isn't called back.
 */
export function useLeadOn<Goal extends string>(goal: Goal | undefined, lead: (goal: Goal) => void): void {
  const router = useRouter();
  const arrival = useRouterState({ select: ({ resolvedLocation }) => resolvedLocation });
  const leadOn = useEffectEvent(lead);
  useEffect(() => {
    // While the router is on its way, this waits, and runs again if that way ends here.
    if (goal !== undefined && arrival && router.state.status === "idle") leadOn(goal);
  }, [goal, router, arrival]);
}

/** Leads people on from a page that has nothing for them. */
export function useRedirect(to: "/workspaces" | undefined): void {
  const navigate = useNavigate();
  useLeadOn(to, (place) => void navigate({ to: place, replace: true }));
}
