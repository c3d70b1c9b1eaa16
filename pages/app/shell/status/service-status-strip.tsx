import { useOutage } from "~/pages/api/outage.ts";
import { useDebouncedValue } from "~/pages/ui/hooks.ts";
import { Notice } from "~/pages/ui/notice.tsx";

/** A short gap isn't worth a word. */
const patienceMs = 2000;

/** Tells that the service is away, without getting in the way of the page. */
export function ServiceStatusStrip() {
  const outage = useOutage();
  const isLong = useDebouncedValue(outage === "unavailable", patienceMs, false);
  return (
    <Notice pending>
      {outage === "maintenance"
        ? "Zumo is down for maintenance. It reconnects on its own, and your drafts stay as they are."
        : outage === "unavailable" &&
          isLong &&
          "Zumo is unavailable for the moment. It’s trying again, and your drafts stay as they are."}
    </Notice>
  );
}
