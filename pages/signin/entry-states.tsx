import type { UseQueryResult } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { hasRetryAfter } from "~/pages/api/errors.ts";
import { useOutage } from "~/pages/api/outage.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { EntryPage, EntryScreen } from "~/pages/ui/entry-screen.tsx";

/** While a session loads or the page is on its way elsewhere. */
export function AuthLoadingScreen() {
  return (
    <EntryPage busy>
      <Spinner size="lg" label="Loading" />
    </EntryPage>
  );
}

/** What shows while the service itself can't say yet who the person is. The session is asked for again by itself. */
export function useOutageScreen({
  data,
  failureReason,
}: Pick<UseQueryResult, "data" | "failureReason">): ReactNode {
  const outage = useOutage();
  if (data) return undefined;
  if (outage === "maintenance")
    return <WaitingScreen title="Zumo is down for maintenance" text={outageText} status="Waiting for Zumo" />;
  if (hasRetryAfter(failureReason))
    return (
      <WaitingScreen title="Zumo is unavailable for the moment" text={outageText} status="Trying again…" />
    );
  return undefined;
}

const outageText = "It reconnects on its own as soon as it’s back. There’s nothing you need to do.";

interface WaitingScreenProps {
  readonly title: string;
  readonly text?: string;
  readonly status: string;
}

/** The service can't be asked, and is asked again by itself. */
export function WaitingScreen({ title, text, status }: WaitingScreenProps) {
  return (
    <EntryScreen title={title} text={text}>
      <p role="status" className="flex items-center justify-center gap-2 text-sm text-fg-secondary">
        <Spinner size="sm" />
        {status}
      </p>
    </EntryScreen>
  );
}
