/*
 * Keeps the fetched grants, the typed text and the last failure of an addition and of a removal.
 * `add` and `remove` each start a request under a kind and a key; useSentRequests gives these back
 * by key, and hostRows lays the pending ones over the fetched list. A request stays pending until
 * the list has been refetched, so a new host's pending row gives way to the fetched one without a
 * gap. A failure is stored, told through useLateFailure, and followed by a refetch.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { type RefObject, useState } from "react";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { startRequest, useSentRequests } from "~/pages/api/use-request.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { addedHostInput, hostRows } from "./hosts.ts";

interface Failure {
  /** What didn’t happen. */
  readonly what: string;
  readonly error: unknown;
}

/**
 * The hosts an organization added, with every change shown before the service has answered. `notices` is where failures
 * stand.
 */
export function useAddedHosts(organizationId: string, notices: RefObject<Element | null>) {
  const queries = useQueryClient();
  const queryKey = queryKeys.networkGrants(organizationId);
  const list = useQuery({
    queryKey,
    // With the signal, TanStack Query can abort a read that it cancels, such as an older one still
    // running when `refresh` invalidates the list.
    queryFn: ({ signal }) => organizationClient.listNetworkGrants({ organizationId }, { signal }),
  });
  const grants = list.data?.grants ?? [];
  const [typed, setTyped] = useState("");
  const [addFailure, setAddFailure] = useState<Failure>();
  const [removeFailure, setRemoveFailure] = useState<Failure>();
  const tellLate = useLateFailure(notices);

  // Each is on its way until the list has been read anew, which then tells it.
  const refresh = () => queries.invalidateQueries({ queryKey });
  const addKind = `add-host ${organizationId}`;
  const additions = useSentRequests<string>(addKind);
  // An empty array adds nothing in flatMap, so only pending hosts remain. The order is then turned
  // round: pending "a.example" and "b.example" give "b.example" first.
  const adding = [...additions].flatMap(([host, { isPending }]) => (isPending ? host : [])).toReversed();
  const removeKind = `remove-host ${organizationId}`;
  const removals = useSentRequests<string>(removeKind);
  const removing = [...removals].flatMap(([id, { isPending }]) => (isPending ? id : []));

  return {
    list,
    rows: hostRows(grants, adding, new Set(removing)),
    typed,
    setTyped,
    add() {
      const host = addedHostInput(typed);
      if (!host) return;
      // Emptied before the answer comes, so the next host can be typed while this one is on its
      // way.
      setTyped("");
      setAddFailure(undefined);
      const request = {
        about: [addKind, host] as const,
        async send() {
          await organizationClient.addNetworkGrant({ organizationId, host });
          await refresh();
        },
        onError(error: unknown) {
          const what = `${host} wasn’t added`;
          // The host returns to the field only if that is empty; what was typed since then stays.
          setTyped((since) => since || host);
          setAddFailure({ what, error });
          tellLate(what, error);
          void refresh();
        },
      };
      void startRequest(queries, request, host);
    },
    remove(grantId: string, host: string) {
      setRemoveFailure(undefined);
      const revoke = () => organizationClient.revokeNetworkGrant({ organizationId, grantId });
      const request = {
        about: [removeKind, grantId] as const,
        async send() {
          await doOnce(`revoke ${grantId}`, revoke, isNotFound);
          toast(`${host} removed`);
          await refresh();
        },
        onError(error: unknown) {
          setRemoveFailure({ what: "That wasn’t removed", error });
          tellLate(`${host} wasn’t removed`, error);
          // The removal is no longer pending, so its row is back; the refetch then shows whether
          // the grant still exists.
          void refresh();
        },
      };
      void startRequest(queries, request, grantId);
    },
    isAdding: adding.length > 0,
    isAdded: adding.length === 0 && [...additions.values()].at(-1)?.isSuccess === true,
    addFailure,
    removeFailure,
  };
}
