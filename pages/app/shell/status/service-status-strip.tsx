import { useEffect, useState } from "react";
import { useOutage } from "~/pages/api/outage.ts";
import { Notice } from "~/pages/ui/notice.tsx";

/** A short gap isn't worth a word. */
const patienceMs = 2000;

/** Tells that the service is away, without getting in the way of the page. */
export function ServiceStatusStrip() {
  const outage = useOutage();
  if (outage === "maintenance")
    return (
      <Notice pending>
        Zumo is down for maintenance. It reconnects on its own, and your drafts stay as they are.
      </Notice>
    );
  return outage === "unavailable" ? <UnavailableStrip /> : null;
}

function UnavailableStrip() {
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), patienceMs);
    return () => clearTimeout(timer);
  }, []);
  if (!isLong) return null;
  return (
    <Notice pending>
      Zumo is unavailable for the moment. It’s trying again, and your drafts stay as they are.
    </Notice>
  );
}
