import type { NetworkGrant } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";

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

/** The fetched list, with what is on its way: hosts that are being added, and grants that are being removed. */
export function hostRows(
  grants: readonly Grant[],
  adding: readonly string[],
  removing: ReadonlySet<string>,
): readonly HostRow[] {
  const added = adding
    .filter((host) => !grants.some((grant) => !grant.spaceId && grant.host === host))
    .map((host) => ({
      id: `adding:${host}`,
      host,
      hint: `${everywhere}, adding…`,
      // The service knows it by another id, which comes with the list.
      isRemovable: false,
    }));
  const fetched = grants
    .filter(({ id }) => !removing.has(id))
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
