import type { NetworkGrant } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";

/** What the person just did that the fetched list doesn't show yet. */
export interface LocalHosts {
  /** Newest first; done once the service has accepted it. */
  readonly adding: readonly { readonly id: string; readonly host: string; readonly isDone: boolean }[];
  readonly removing: readonly { readonly id: string; readonly isDone: boolean }[];
}

interface HostRow {
  readonly id: string;
  readonly host: string;
  readonly hint: string;
  readonly isRemovable: boolean;
}

type Grant = Pick<NetworkGrant, "id" | "host" | "spaceId" | "spaceName" | "grantedByName">;

/** The bare host of what people paste: an address loses its scheme and path, a name its last dot. */
export function addedHostInput(typed: string): string {
  return typed
    .trim()
    .replace(/^[a-z][a-z\d+.-]*:\/\//i, "")
    .replace(/\/.*/s, "")
    .toLowerCase()
    .replace(/\.+(?=:|$)/, "");
}

function hasOrgWideGrant(grants: readonly Grant[], host: string): boolean {
  return grants.some((grant) => !grant.spaceId && grant.host === host);
}

/** Drops what a newly fetched list tells by itself. */
export function reconcileHosts({ adding, removing }: LocalHosts, grants: readonly Grant[]): LocalHosts {
  return {
    adding: adding.filter(({ host, isDone }) => !isDone || !hasOrgWideGrant(grants, host)),
    removing: removing.filter(({ id, isDone }) => !isDone || grants.some((grant) => grant.id === id)),
  };
}

export function hostRows({ adding, removing }: LocalHosts, grants: readonly Grant[]): readonly HostRow[] {
  const added = adding
    .filter(({ host }) => !hasOrgWideGrant(grants, host))
    .map(({ id, host, isDone }) => ({
      id,
      host,
      hint: isDone ? everywhere : `${everywhere}, adding…`,
      // The service knows it by another id, which comes with the list.
      isRemovable: false,
    }));
  const fetched = grants
    .filter((grant) => !removing.some(({ id }) => id === grant.id))
    .map(({ id, host, spaceName, grantedByName }) => ({
      id,
      host,
      hint: [spaceName ? `In ${spaceName}` : everywhere, grantedByName && `allowed by ${grantedByName}`]
        .filter(Boolean)
        .join(", "),
      isRemovable: true,
    }));
  return [...added, ...fetched];
}

const everywhere = "Across the organization";
