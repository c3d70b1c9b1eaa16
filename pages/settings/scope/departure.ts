import { useNavigate } from "@tanstack/react-router";
import { useRef } from "react";
import { clearOpenOrganization } from "~/pages/base/open-organization.ts";

interface Departure {
  /** Runs the step after which the person is no longer in the organization. */
  readonly depart: (step: () => Promise<unknown>) => Promise<void>;
  /** For when everything shown has been read anew: leads to the other organizations, if the step was taken. */
  readonly onClosed: () => void;
}

/** A way out of the organization that the person chose themselves. */
export function useDeparture(): Departure {
  const navigate = useNavigate();
  const hasLeft = useRef(false);
  return {
    async depart(step) {
      // Whoever leaves isn't told afterwards that they were removed.
      const restore = clearOpenOrganization();
      try {
        await step();
      } catch (error) {
        restore();
        throw error;
      }
      hasLeft.current = true;
    },
    onClosed() {
      if (hasLeft.current) void navigate({ to: "/workspaces" });
    },
  };
}
