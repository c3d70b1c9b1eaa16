import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { queryOptions } from "@tanstack/react-query";
import type { ApiGrant } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { formatRelativeTime } from "~/pages/ui/format.ts";

export const apiKeyDescription = "A key lets your own scripts and servers call the Zumo API as you.";

export function apiGrantsQuery(organizationId: string) {
  return queryOptions({
    queryKey: queryKeys.apiGrants(organizationId),
    queryFn: ({ signal }) => authClient.listApiGrants({ organizationId }, { signal }),
    retry: false,
  });
}

export function grantLabel({ name, keyPrefix }: ApiGrant): string {
  return keyPrefix ? `${name} (${keyPrefix}…)` : name;
}

const hourMs = 3_600_000;

/** When something last called as the person, as of the time the list was fetched. */
export function grantUse({ lastUsedAt }: Pick<ApiGrant, "lastUsedAt">, now: number): string {
  if (!lastUsedAt) return "Never used";
  if (now - timestampMs(lastUsedAt) < hourMs) return "Used in the last hour";
  return `Last used ${formatRelativeTime(timestampDate(lastUsedAt), now)}`;
}

/** Where an outside app lives: the host of its address, or whatever it gave in place of one. */
export function clientHost(clientId: string): string {
  return URL.canParse(clientId) ? new URL(clientId).host || clientId : clientId;
}
