/*
 * Keeps the invitations met during a visit and answers them. The organizations query supplies the
 * current ones; `seen` collects them and only grows, while failures add to `withdrawn` or fill
 * `full`. Accepting and declining share one error handler, which also refreshes the lists. An
 * invitation that turns out gone is first checked against the person's memberships before it
 * counts as withdrawn.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import type { PendingInvitation } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { isOrganizationFull, memberLimit, isNotFound } from "~/pages/api/errors.ts";
import { organizationsQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { doOnce, repeatWhileOnline } from "~/pages/api/repeat.ts";

const none: readonly PendingInvitation[] = [];

interface FullOrganization {
  readonly name: string;
  readonly limit: number;
  readonly open: boolean;
}

/** The person's invitations of this visit. One that is gone stays in the list, so that its card can fold away. */
export function useInvitations() {
  const queries = useQueryClient();
  const current = useQuery(organizationsQuery).data?.invitations ?? none;
  const [seen, setSeen] = useState(none);
  const [withdrawn, setWithdrawn] = useState(none);
  const [full, setFull] = useState<FullOrganization>({ name: "", limit: 0, open: false });
  // State is set while rendering, so React renders again at once. That ends after one extra pass,
  // because the added ids are then in `seen` and nothing is fresh.
  const fresh = current.filter(({ id }) => !seen.some((one) => one.id === id));
  if (fresh.length) setSeen([...seen, ...fresh]);

  const onError = (error: unknown, invitation: PendingInvitation) => {
    if (isNotFound(error)) setWithdrawn((others) => [...others, invitation]);
    if (isOrganizationFull(error))
      setFull({ name: invitation.organizationName, limit: memberLimit(error), open: true });
    // They may have joined, and the answer got lost.
    for (const { queryKey } of [organizationsQuery, workspacesQuery])
      void queries.invalidateQueries({ queryKey });
  };
  // Resolves with a workspace id on both paths, whether the service accepted now or the person
  // turned out to have joined before.
  const accept = useMutation({
    mutationFn: async ({ id, organizationId }: PendingInvitation) => {
      try {
        return await repeatWhileOnline(() => organizationClient.acceptInvitation({ invitationId: id }));
      } catch (error) {
        // Only `NotFound` leads to this lookup. If the person isn't a member, the first error is
        // thrown on, so that `onError` can mark the invitation as withdrawn.
        const joined = isNotFound(error) && (await enterJoined(organizationId));
        if (joined) return joined;
        throw error;
      }
    },
    onError,
  });
  const decline = useMutation({
    mutationFn: ({ id }: PendingInvitation) =>
      doOnce(`decline ${id}`, () => organizationClient.declineInvitation({ invitationId: id }), isNotFound),
    // Without a key this marks every cached query as stale, including the organizations that
    // `current` is read from.
    onSuccess: () => void queries.invalidateQueries(),
    onError,
  });
  return {
    current,
    seen,
    withdrawn,
    accept,
    decline,
    /** A card or the dialog tells of it already. */
    isTold: (error: unknown) =>
      (error === accept.error || error === decline.error) && (isNotFound(error) || isOrganizationFull(error)),
    full: { ...full, close: () => setFull((shown) => ({ ...shown, open: false })) },
  };
}

/** An invitation is also gone once it was accepted: on another device, or here before the answer got lost. */
async function enterJoined(organizationId: string): Promise<{ readonly workspaceId: string } | undefined> {
  // Asks the service directly instead of the query cache, which may predate the joining.
  const [{ organizations }, { workspaces }] = await Promise.all([
    organizationClient.listOrganizations({}),
    workspaceClient.listWorkspaces({}),
  ]);
  // Not a member, so the invitation really is gone; the caller rethrows its error.
  if (!organizations.some(({ id }) => id === organizationId)) return undefined;
  // A member may have no workspace to enter yet. Then the organization itself is selected, and
  // `join` leads to its settings.
  const workspaceId = workspaces.find((one) => one.organizationId === organizationId)?.id ?? "";
  await (workspaceId
    ? workspaceClient.selectWorkspace({ workspaceId })
    : organizationClient.selectOrganization({ organizationId }));
  return { workspaceId };
}
