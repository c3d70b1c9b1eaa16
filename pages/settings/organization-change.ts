import { useIsMutating, useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationsQuery } from "~/pages/api/queries.ts";

const { queryKey } = organizationsQuery;

interface OrganizationChange<Field extends keyof Organization> {
  readonly organizationId: string;
  readonly field: Field;
  /** Names the queue, in which the changes of one organization are sent in the order they were made. */
  readonly queue: "approval-mode" | "command-internet";
  readonly send: (value: Organization[Field]) => Promise<unknown>;
}

/** A choice that shows at once. Only the last change under way goes back on failure and reads the list anew. */
export function useOrganizationChange<Field extends keyof Organization>({
  organizationId,
  field,
  queue,
  send,
}: OrganizationChange<Field>) {
  const queries = useQueryClient();
  const mutationKey = [queue, organizationId];
  // A change still counts while its own callbacks run.
  const isLast = () => queries.isMutating({ mutationKey }) === 1;
  const [error, setError] = useState<unknown>();
  const { mutate, isSuccess } = useMutation({
    mutationKey,
    scope: { id: mutationKey.join("-") },
    mutationFn: send,
    async onMutate(value) {
      setError(undefined);
      await queries.cancelQueries({ queryKey });
      const before = queries.getQueryData(queryKey);
      queries.setQueryData(
        queryKey,
        (list) =>
          list && {
            ...list,
            organizations: list.organizations.map((one) =>
              one.id === organizationId ? { ...one, [field]: value } : one,
            ),
          },
      );
      return before;
    },
    onError(failure, _value, before) {
      setError(failure);
      if (isLast()) queries.setQueryData(queryKey, before);
    },
    onSettled() {
      if (isLast()) void queries.invalidateQueries({ queryKey });
    },
  });
  const isSaving = useIsMutating({ mutationKey }) > 0;
  return { change: mutate, isSaving, isSaved: isSuccess && !isSaving, error };
}
