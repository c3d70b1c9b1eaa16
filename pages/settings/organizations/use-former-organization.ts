import { useState } from "react";
import { useLeftOrganization } from "~/pages/base/left-organization.ts";
import { clearOpenOrganization } from "~/pages/base/open-organization.ts";

/** The organization that the person was removed from; it is told until they dismiss it. */
export function useFormerOrganization() {
  const { left, checking } = useLeftOrganization();
  const [remembered, setRemembered] = useState(left);
  const [isDismissed, setDismissed] = useState(false);
  if (left && left.id !== remembered?.id) setRemembered(left);
  return {
    organization: isDismissed ? undefined : remembered,
    /** There is something to tell, was just now, or may be in a moment. */
    isTold: checking || isDismissed || remembered !== undefined,
    dismiss: () => {
      clearOpenOrganization();
      setDismissed(true);
    },
  };
}
