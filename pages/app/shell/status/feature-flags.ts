import { queryOptions, useMutation, useQueryClient } from "@tanstack/react-query";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { errorMessage, isFinalError } from "~/pages/api/errors.ts";
import { organizationsQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { toast } from "~/pages/ui/toast.tsx";

const freshMs = 30_000;

/** The organization's switches, which only some people may see. */
export function featureFlagsQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.features(organizationId),
    queryFn: ({ signal }) => organizationClient.listFeatures({ organizationId }, { signal }),
    enabled: organizationId !== "",
    staleTime: freshMs,
    retryOnMount: false,
    refetchOnWindowFocus: ({ state }) => !isFinalError(state.error),
  });
}

/** What the service last confirmed of each flag: a failed change goes back to it, not to an earlier click. */
const confirmed = new Map<string, boolean>();

interface FeatureFlag {
  readonly saving: boolean;
  readonly set: (enabled: boolean) => void;
}

/** Switches a flag at once, and back when the service refuses. */
export function useFeatureFlag(organizationId: string, name: string): FeatureFlag {
  const cache = useQueryClient();
  const { queryKey } = featureFlagsQuery(organizationId);
  const ofOrganization = ["feature", organizationId];
  const mutationKey = [...ofOrganization, name];
  const id = mutationKey.join(" ");
  const isOnlyChange = (key: readonly string[]) => cache.isMutating({ mutationKey: key }) === 1;
  const show = (enabled: boolean) =>
    cache.setQueryData(
      queryKey,
      (list) =>
        list && {
          ...list,
          features: list.features.map((one) => (one.name === name ? { ...one, enabled } : one)),
        },
    );
  const { mutate, isPending } = useMutation({
    mutationKey,
    // One after another, so that the last click is the one that stays.
    scope: { id },
    mutationFn: (enabled: boolean) =>
      organizationClient.setFeature({ organizationId, feature: name, enabled }),
    onMutate: async (enabled) => {
      const known = cache.getQueryData(queryKey)?.features.find((one) => one.name === name);
      if (isOnlyChange(mutationKey) && known) confirmed.set(id, known.enabled);
      await cache.cancelQueries({ queryKey });
      show(enabled);
    },
    onSuccess: (_answer, enabled) => {
      confirmed.set(id, enabled);
    },
    onError: (error, enabled) => {
      const last = confirmed.get(id);
      if (isOnlyChange(mutationKey) && last !== undefined) show(last);
      toast.error(`Couldn’t turn ${name} ${enabled ? "on" : "off"}`, { detail: errorMessage(error) });
    },
    onSettled: () => {
      if (!isOnlyChange(ofOrganization)) return;
      void cache.invalidateQueries({ queryKey });
      void cache.invalidateQueries({ queryKey: organizationsQuery.queryKey });
    },
  });
  return { saving: isPending, set: mutate };
}
