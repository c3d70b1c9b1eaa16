import { queryOptions, useQueryClient } from "@tanstack/react-query";
import type { ListFeaturesResponse } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { errorMessage, isFinalError } from "~/pages/api/errors.ts";
import { useInstantSetting } from "~/pages/api/instant-setting.ts";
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

/** Switches a flag at once, and back when the service refuses. */
export function useFeatureFlag(organizationId: string, name: string) {
  const cache = useQueryClient();
  return useInstantSetting<ListFeaturesResponse, boolean>({
    queryKey: featureFlagsQuery(organizationId).queryKey,
    name,
    get: ({ features }) => features.find((one) => one.name === name)?.enabled,
    set: (list, enabled) => ({
      ...list,
      features: list.features.map((one) => (one.name === name ? { ...one, enabled } : one)),
    }),
    async send(enabled) {
      try {
        await organizationClient.setFeature({ organizationId, feature: name, enabled });
      } catch (error) {
        toast.error(`Couldn’t turn ${name} ${enabled ? "on" : "off"}`, { detail: errorMessage(error) });
        throw error;
      }
      // The organization's record tells the pages which features it has.
      void cache.invalidateQueries({ queryKey: organizationsQuery.queryKey });
    },
  });
}
