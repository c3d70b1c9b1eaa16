import { useMutation, useQuery } from "@tanstack/react-query";
import { Navigate } from "@tanstack/react-router";
import { useRef } from "react";
import type { ConnectionProvider } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { SkeletonCardList } from "~/pages/ui/skeleton.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { useOrganization } from "../scope/organization-scope.tsx";
import { ConnectionRow } from "./connection-row.tsx";
import { connectionProvidersQuery } from "./connections-query.ts";
import { startConnection, StartStatus } from "./start-connection.tsx";

/** The outside apps that tasks can use in the person's name. */
export function ConnectionsPage() {
  const { id, connections } = useOrganization();
  return connections ? <Connections organizationId={id} /> : <Navigate to="/settings" replace />;
}

function Connections({ organizationId }: { readonly organizationId: string }) {
  const list = useQuery(connectionProvidersQuery(organizationId));
  const notice = useRef<HTMLDivElement>(null);
  const tellLate = useLateFailure(notice);
  const start = useMutation({
    mutationFn: ({ id }: Pick<ConnectionProvider, "id" | "name">) =>
      startConnection({ organizationId, provider: id }),
    onError: (error, { name }) => tellLate(`The sign-in for ${name} didn’t open`, error),
  });
  // What was read since then already tells how the sign-in went.
  const isWaiting = start.isSuccess && list.dataUpdatedAt <= start.submittedAt;
  return (
    <>
      <PageHeading title="Connections" description="Apps your tasks can use for you." />
      {list.isPending && <SkeletonCardList label="Loading connections" rows={2} />}
      {FirstQueryError(list)}
      {list.data && (
        <SettingsSection title="Your connections">
          {list.data.providers.map((provider) => (
            <ConnectionRow
              key={provider.id}
              provider={provider}
              starting={start.isPending ? start.variables.id : undefined}
              onConnect={() => start.mutate(provider)}
            />
          ))}
          {!list.data.providers.length && <EmptyState size="section" title="No apps to connect yet" />}
        </SettingsSection>
      )}
      <div ref={notice}>
        {start.error && <ErrorNotice variant="banner" error={start.error} className="mt-4" />}
        {isWaiting && (
          <div ref={start.data.opened ? undefined : bringIntoView} className="mt-4">
            <StartStatus name={start.variables.name} {...start.data}>
              {`Finish connecting ${start.variables.name} in your browser.`}
            </StartStatus>
          </div>
        )}
      </div>
    </>
  );
}

/** The way to the sign-in that didn’t open may lie below a long list. */
function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: "nearest" });
}
