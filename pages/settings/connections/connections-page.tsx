import { useMutation, useQuery } from "@tanstack/react-query";
import { Navigate } from "@tanstack/react-router";
import {
  type ConnectionProvider,
  ConnectionReturn,
} from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { connectionClient } from "~/pages/api/clients/connection.ts";
import { appScheme, openExternalUrl } from "~/pages/platform/media.ts";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { SkeletonCardList } from "~/pages/ui/skeleton.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { ConnectionRow } from "./connection-row.tsx";
import { connectionProvidersQuery } from "./connections-query.ts";

/** The outside apps that tasks can use in the person's name. */
export function ConnectionsPage() {
  const { id, connections } = useOrganization();
  return connections ? <Connections organizationId={id} /> : <Navigate to="/settings" replace />;
}

function Connections({ organizationId }: { readonly organizationId: string }) {
  const list = useQuery(connectionProvidersQuery(organizationId));
  const start = useStart(organizationId);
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
      {start.error && <ErrorNotice variant="banner" error={start.error} className="mt-4" />}
      {isWaiting && <StartStatus name={start.variables.name} {...start.data} />}
    </>
  );
}

function useStart(organizationId: string) {
  return useMutation({
    async mutationFn({ id }: ConnectionProvider) {
      const { authorizationUrl: url } = await connectionClient.startConnection({
        organizationId,
        provider: id,
        returnTo: appScheme ? ConnectionReturn.APP : ConnectionReturn.WEB,
        scheme: appScheme ?? "",
      });
      return { url, opened: await openExternalUrl(() => url) };
    },
  });
}

interface StartStatusProps {
  readonly name: string;
  readonly url: string;
  readonly opened: boolean;
}

function StartStatus({ name, url, opened }: StartStatusProps) {
  return (
    <div role="status" className="mt-4 flex flex-wrap items-center gap-3 text-sm text-fg-secondary">
      {opened
        ? `Finish connecting ${name} in your browser.`
        : `Your browser didn’t open the sign-in for ${name}.`}
      {!opened && (
        <a
          href={url}
          target="_blank"
          rel="noopener noreferrer"
          className={buttonVariants({ variant: "secondary", size: "sm" })}
        >
          Open sign-in
        </a>
      )}
    </div>
  );
}
