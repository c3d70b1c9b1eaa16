import { useNavigate } from "@tanstack/react-router";
import { isNotFound, isPermissionDenied } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { clearOpenOrganization } from "~/pages/base/open-organization.ts";

interface Departure {
  /** Runs the step after which the person is no longer in the organization. */
  readonly depart: (step: () => Promise<unknown>) => Promise<void>;
  /** Leads to the other organizations, once everything shown has been read anew. */
  readonly onDone: () => void;
}

/** A way out of the organization that the person chose themselves. */
export function useDeparture(organizationId: string): Departure {
  const navigate = useNavigate();
  return {
    async depart(step) {
      // Whoever leaves isn't told afterwards that they were removed.
      const restore = clearOpenOrganization();
      try {
        await doOnce(`depart ${organizationId}`, step, isOut);
      } catch (error) {
        restore();
        throw error;
      }
    },
    onDone: () => void navigate({ to: "/workspaces" }),
  };
}

/** To whoever isn't in an organization, the service says nothing of it. */
function isOut(error: unknown): boolean {
  return isPermissionDenied(error) || isNotFound(error);
}
