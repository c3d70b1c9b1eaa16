import { timestampMs } from "@bufbuild/protobuf/wkt";
import {
  OrganizationRole,
  type PendingInvitation,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { InvitationCard } from "~/pages/signin/invitation/invitation-card.tsx";
import { invitationExpiryText, invitationLine } from "~/pages/signin/invitation/texts.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Fold } from "~/pages/ui/fold.tsx";
import type { useInvitations } from "./use-invitations.ts";

type Props = {
  readonly invitation: PendingInvitation;
  readonly invitations: ReturnType<typeof useInvitations>;
  readonly fetchedAt: number;
  readonly alone: boolean;
  readonly isEmpty: boolean;
  readonly disabled: boolean;
  readonly joining: boolean;
  readonly onJoin: () => void;
};

/** One invitation to answer, or the note that it was withdrawn. */
export function InvitationRow(props: Props) {
  const { invitation, invitations, fetchedAt, alone, isEmpty, disabled, joining, onJoin } = props;
  const { id, organizationName, inviter, role, spaces, expiresAt } = invitation;
  const { decline } = invitations;
  const has = (list: readonly PendingInvitation[]) => list.some((one) => one.id === id);
  if (has(invitations.withdrawn))
    return (
      <Fold shown={!isEmpty}>
        <InvitationCard
          greyed
          organization={organizationName}
          tag="Withdrawn"
          line={`Ask an admin at ${organizationName} to invite you again.`}
        />
      </Fold>
    );
  const size = alone ? "md" : "sm";
  return (
    <Fold shown={has(invitations.current)}>
      <InvitationCard
        alone={alone}
        organization={organizationName}
        tag="Invited"
        line={invitationLine(inviter, role === OrganizationRole.ADMIN, spaces)}
        expiry={expiresAt && invitationExpiryText(timestampMs(expiresAt), fetchedAt)}
      >
        <Button
          size={size}
          variant={alone ? "secondary" : "ghost"}
          aria-label={`Decline the invitation to ${organizationName}`}
          disabled={disabled}
          pending={decline.isPending && decline.variables.id === id}
          onClick={() => decline.mutate(invitation)}
        >
          Decline
        </Button>
        <Button
          size={size}
          aria-label={`Join ${organizationName}`}
          disabled={disabled}
          pending={joining}
          onClick={onJoin}
        >
          Join
        </Button>
      </InvitationCard>
    </Fold>
  );
}
