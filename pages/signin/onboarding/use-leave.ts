import { useIsMutating } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { takePendingLink } from "~/pages/base/pending-links.ts";
import { useRedirect } from "~/pages/base/use-lead-on.ts";

/** The way on from the onboarding: to the link that led the person here, or home. */
export function useLeave(): () => Promise<void> {
  const navigate = useNavigate();
  return () => navigate({ ...(takePendingLink() ?? { to: "/" }), replace: true });
}

/** Sends whoever has nothing to do here to their workspaces, unless the onboarding is just being completed. */
export function useReturnToWorkspaces(hasNothingToDo: boolean): void {
  const isCompleting = useIsMutating({ mutationKey: queryKeys.completeOnboarding() }) > 0;
  useRedirect(hasNothingToDo && !isCompleting ? "/workspaces" : undefined);
}
