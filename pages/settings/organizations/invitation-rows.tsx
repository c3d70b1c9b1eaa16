/*
 * Turns the invitations of `useInvitations` into rows, one for each entry of `seen`, and works out
 * for each whether it is withdrawn, shown or busy. Presses go back into the hooks that own the
 * state: joining runs through `ways.join`, declining through `decline.mutate`. Nothing is stored
 * here.
 */
import type { PendingInvitation } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { InvitationRow } from "./invitation-row.tsx";
import type { useInvitations } from "./use-invitations.ts";
import type { useOrganizationWays } from "./use-organization-ways.ts";

interface InvitationRowsProps {
  readonly invitations: ReturnType<typeof useInvitations>;
  readonly ways: ReturnType<typeof useOrganizationWays>;
  readonly fetchedAt: number;
  /** There is nothing else to choose from. */
  readonly alone: boolean;
  readonly disabled: boolean;
  /** The page tells of the last one in large type. */
  readonly hidesWithdrawn: boolean;
}

/** Every invitation of this visit. */
export function InvitationRows(props: InvitationRowsProps) {
  const { invitations, ways, fetchedAt, alone, disabled, hidesWithdrawn } = props;
  const { seen, current, withdrawn, decline } = invitations;
  return seen.map((invitation) => {
    // Compares ids, because the lists may hold different objects for one invitation after a
    // refetch.
    const isIn = (others: readonly PendingInvitation[]) => others.some(({ id }) => id === invitation.id);
    // Being withdrawn is decided before being current. An invitation in neither list, such as one
    // declined and refetched, stays mounted with `isShown` false.
    const isWithdrawn = isIn(withdrawn);
    return (
      <InvitationRow
        key={invitation.id}
        invitation={invitation}
        isWithdrawn={isWithdrawn}
        isShown={isWithdrawn ? !hidesWithdrawn : isIn(current)}
        fetchedAt={fetchedAt}
        alone={alone}
        disabled={disabled}
        joining={ways.isEntering(invitation.id)}
        declining={decline.isPending && decline.variables.id === invitation.id}
        onJoin={() => ways.join(invitation)}
        onDecline={() => decline.mutate(invitation)}
      />
    );
  });
}
