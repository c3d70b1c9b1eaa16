import { useIsMutating, useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import type { NetworkGrant } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { addedHostInput, hostRows, type LocalHosts, reconcileHosts } from "./hosts.ts";

const none: readonly NetworkGrant[] = [];

/** The hosts an organization added, with every change shown before the service has answered. */
export function useAddedHosts(organizationId: string) {
  const queries = useQueryClient();
  const queryKey = queryKeys.networkGrants(organizationId);
  const list = useQuery({
    queryKey,
    queryFn: ({ signal }) => organizationClient.listNetworkGrants({ organizationId }, { signal }),
  });
  const grants = list.data?.grants ?? none;
  const [typed, setTyped] = useState("");
  const [local, setLocal] = useState<LocalHosts>({ adding: [], removing: [] });
  const [reconciledAt, setReconciledAt] = useState(0);
  const [addFailure, setAddFailure] = useState<{ readonly host: string; readonly error: unknown }>();
  const [removeError, setRemoveError] = useState<unknown>();
  if (list.dataUpdatedAt !== reconciledAt) {
    setReconciledAt(list.dataUpdatedAt);
    setLocal(reconcileHosts(local, grants));
  }
  const refresh = () => void queries.invalidateQueries({ queryKey });

  const addKey = ["network-grant-add", organizationId];
  const addition = useMutation({
    mutationKey: addKey,
    mutationFn: ({ host }: { readonly id: string; readonly host: string }) =>
      organizationClient.addNetworkGrant({ organizationId, host }),
    onMutate({ id, host }) {
      setTyped("");
      setAddFailure(undefined);
      setLocal((now) => ({ ...now, adding: [{ id, host, isDone: false }, ...now.adding] }));
    },
    onSuccess: (_answer, { id }) =>
      setLocal((now) => ({
        ...now,
        adding: now.adding.map((row) => (row.id === id ? { ...row, isDone: true } : row)),
      })),
    onError(error, { id, host }) {
      setLocal((now) => ({ ...now, adding: now.adding.filter((row) => row.id !== id) }));
      setTyped((since) => since || host);
      setAddFailure({ host, error });
    },
    onSettled: refresh,
  });
  const isAdding = useIsMutating({ mutationKey: addKey }) > 0;

  const removal = useMutation({
    mutationFn: (grantId: string) =>
      doOnce(
        `revoke ${grantId}`,
        () => organizationClient.revokeNetworkGrant({ organizationId, grantId }),
        isNotFound,
      ),
    onMutate(id) {
      const { host = "", spaceId = "" } = grants.find((grant) => grant.id === id) ?? {};
      setRemoveError(undefined);
      setLocal((now) => ({
        adding: spaceId ? now.adding : now.adding.filter((row) => !row.isDone || row.host !== host),
        removing: [...now.removing, { id, isDone: false }],
      }));
      return host;
    },
    onSuccess(_answer, id, host) {
      toast(`${host} removed`);
      setLocal((now) => ({
        ...now,
        removing: now.removing.map((mark) => (mark.id === id ? { ...mark, isDone: true } : mark)),
      }));
    },
    onError(error, id) {
      setLocal((now) => ({ ...now, removing: now.removing.filter((mark) => mark.id !== id) }));
      setRemoveError(error);
    },
    onSettled: refresh,
  });

  return {
    list,
    rows: hostRows(local, grants),
    typed,
    setTyped,
    add() {
      const host = addedHostInput(typed);
      if (local.adding.some((row) => row.host === host)) setTyped("");
      else if (host) addition.mutate({ id: `adding:${host}:${Date.now()}`, host });
    },
    remove: removal.mutate,
    isAdding,
    isAdded: addition.isSuccess && !isAdding,
    addFailure,
    removeError,
  };
}
