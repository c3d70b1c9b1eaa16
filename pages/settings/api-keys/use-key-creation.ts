import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { type ApiGrant, GrantKind } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce, noticeLoss } from "~/pages/api/repeat.ts";
import { apiGrantsQuery } from "./api-grants.ts";

/** A key that the service may have made, though its answer never came. */
interface LostKey {
  readonly name: string;
  /** The keys that were there before, by id. */
  readonly known: ReadonlySet<string>;
}

/** Makes a key, and finds the one that nobody has seen when the answer to that got lost. */
export function useKeyCreation(organizationId: string) {
  const queries = useQueryClient();
  const query = apiGrantsQuery(organizationId);
  const { queryKey } = query;
  const grants = useQuery(query).data?.grants ?? [];
  const [lost, setLost] = useState<LostKey>();
  const unseen = lost && unseenKey(lost, grants);

  const creation = useMutation({
    // The answer holds the key, which is to be gone with the dialog.
    gcTime: 0,
    async mutationFn(name: string) {
      const list = lost ? await queries.fetchQuery({ ...query, staleTime: 0 }) : { grants };
      // The dialog tells of it, and a second one would only stand beside it.
      if (lost && unseenKey(lost, list.grants)) return undefined;
      const known = new Set(list.grants.map(({ id }) => id));
      return noticeLoss(
        () => authClient.createApiKey({ name, organizationId }),
        () => setLost({ name, known }),
      );
    },
    onSuccess(created) {
      const grant = created?.grant;
      if (!grant) return;
      setLost(undefined);
      queries.setQueryData(queryKey, (list) => list && { ...list, grants: [grant, ...list.grants] });
    },
    onSettled: () => void queries.invalidateQueries({ queryKey }),
  });
  const revocation = useMutation({
    mutationFn: ({ id }: ApiGrant) =>
      doOnce(`revoke ${id}`, () => authClient.revokeApiGrant({ grantId: id }), isNotFound),
    onSuccess() {
      setLost(undefined);
      creation.reset();
      return queries.invalidateQueries({ queryKey });
    },
  });
  return { creation, unseen, revocation };
}

function unseenKey({ name, known }: LostKey, grants: readonly ApiGrant[]): ApiGrant | undefined {
  return grants.find((one) => one.kind === GrantKind.KEY && one.name === name && !known.has(one.id));
}
