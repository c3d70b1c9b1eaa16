import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import type { ConnectionProvider } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { connectionClient } from "~/pages/api/clients/connection.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { MoreIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { SettingsField } from "~/pages/ui/settings-rows.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { useOrganization } from "../scope/organization-scope.tsx";
import { connectionFacts } from "./connection-state.ts";
import { connectionProvidersQuery } from "./connections-query.ts";

interface ConnectionRowProps {
  readonly provider: ConnectionProvider;
  /** The id of the provider whose sign-in is being opened. */
  readonly starting: string | undefined;
  readonly onConnect: () => void;
}

/** One outside app, and what can be done about it. */
export function ConnectionRow({ provider, starting, onConnect }: ConnectionRowProps) {
  const { id, name, connection } = provider;
  const organization = useOrganization();
  const disconnect = useDisconnect(organization.id, provider);
  const change = useEnabledChange(organization.id, provider);
  const disconnectButton = useRef<HTMLButtonElement>(null);
  const menuButton = useRef<HTMLButtonElement>(null);
  const [asking, setAsking] = useState<"disconnect" | "turn off">();
  const isEnabled = change.isPending ? change.variables : provider.enabled;
  const { connected, hint, way } = connectionFacts(provider, isEnabled);
  const stopAsking = () => setAsking(undefined);
  return (
    <section aria-label={name}>
      <SettingsField
        title={
          <span className="flex flex-wrap items-center gap-x-2">
            {name}
            {connected && (
              <span className="flex min-w-0 items-center gap-1.5 text-meta font-normal wrap-anywhere">
                <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-success" />
                {connected}
              </span>
            )}
          </span>
        }
        hint={hint}
      >
        {way && (
          <Button
            variant={way === "Connect" ? "secondary" : "primary"}
            size="sm"
            aria-label={`${way} ${name}`}
            pending={starting === id}
            disabled={starting !== undefined || change.isPending}
            onClick={onConnect}
          >
            {way}
          </Button>
        )}
        {connection && (
          <Button
            ref={disconnectButton}
            variant="secondary"
            size="sm"
            aria-label={`Disconnect ${name}`}
            onClick={() => setAsking("disconnect")}
          >
            Disconnect
          </Button>
        )}
        {organization.role === OrganizationRole.ADMIN && (
          <Menu>
            <MenuTrigger
              ref={menuButton}
              disabled={change.isPending}
              render={
                <IconButton label={`More for ${name}`}>
                  <MoreIcon />
                </IconButton>
              }
            />
            <MenuContent className="w-auto max-w-80">
              <MenuItem onClick={() => (isEnabled ? setAsking("turn off") : change.mutate(true))}>
                {isEnabled ? "Turn off" : "Turn on"} for {organization.name}
              </MenuItem>
            </MenuContent>
          </Menu>
        )}
      </SettingsField>
      {change.failure !== undefined && <ErrorNotice error={change.failure} className="-mt-2 px-4 pb-4" />}
      <ConfirmDialog
        open={asking === "disconnect"}
        onOpenChange={stopAsking}
        title={`Disconnect ${name}?`}
        description={`Your tasks can’t use ${name} until you connect it again.`}
        action="Disconnect"
        finalFocus={() => disconnectButton.current ?? menuButton.current}
        onConfirm={disconnect}
      />
      <ConfirmDialog
        open={asking === "turn off"}
        onOpenChange={stopAsking}
        title={`Turn off ${name}?`}
        description={`No one in ${organization.name} can connect ${name}, and tasks stop using it until it’s on again. Everyone’s connection stays.`}
        action="Turn off"
        finalFocus={menuButton}
        onConfirm={() => {
          change.mutate(false);
          stopAsking();
        }}
      />
    </section>
  );
}

function useDisconnect(organizationId: string, { id, name, connection }: ConnectionProvider) {
  const queries = useQueryClient();
  const { queryKey } = connectionProvidersQuery(organizationId);
  return async () => {
    const connectionId = connection?.id ?? "";
    await doOnce(
      `disconnect ${connectionId}`,
      () => connectionClient.disconnectConnection({ connectionId }),
      isNotFound,
    );
    // An answer that is under way still has the connection.
    await queries.cancelQueries({ queryKey });
    queries.setQueryData(
      queryKey,
      (list) =>
        list && {
          ...list,
          providers: list.providers.map((one) => (one.id === id ? { ...one, connection: undefined } : one)),
        },
    );
    toast(`${name} disconnected`);
  };
}

/** Turns a provider on or off for everybody. It runs until the list tells what the service made of it. */
function useEnabledChange(organizationId: string, { id, name }: ConnectionProvider) {
  const queries = useQueryClient();
  const [failure, setFailure] = useState<unknown>();
  const tellLate = useLateFailure();
  const change = useMutation({
    onMutate: () => setFailure(undefined),
    mutationFn: (enabled: boolean) =>
      connectionClient.setProviderEnabled({ organizationId, provider: id, enabled }),
    onError(error, enabled) {
      setFailure(error);
      tellLate(`${name} wasn’t turned ${enabled ? "on" : "off"}`, error);
    },
    onSettled: () =>
      queries.invalidateQueries({ queryKey: connectionProvidersQuery(organizationId).queryKey }),
  });
  return { ...change, failure };
}
