/*
 * Draws a pending invitation as a card with Decline and Join, or as a greyed note once it is
 * withdrawn. It keeps no state: the parent says which button is pending, whether they are disabled
 * and whether the card is folded away, and clicks go back to it through `onJoin` and `onDecline`.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import {
  OrganizationRole,
  type PendingInvitation,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { InvitationCard } from "~/pages/signin/invitation/invitation-card.tsx";
import { invitationExpiryText, invitationLine } from "~/pages/signin/invitation/texts.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Fold } from "~/pages/ui/fold.tsx";

interface Props {
  readonly invitation: PendingInvitation;
  /** It was gone when the person answered it. */
  readonly isWithdrawn: boolean;
  /** Otherwise it folds away. */
  readonly isShown: boolean;
  /**
   * Goes to invitationExpiryText beside the expiry in milliseconds; this component doesn't read
   * the clock itself.
   */
  readonly fetchedAt: number;
  readonly alone: boolean;
  /**
   * Holds for both buttons at once, while `joining` and `declining` each mark just their own as
   * pending.
   */
  readonly disabled: boolean;
  readonly joining: boolean;
  readonly declining: boolean;
  readonly onJoin: () => void;
  readonly onDecline: () => void;
}

/** One invitation to answer, or the note that it was withdrawn. */
export function InvitationRow(props: Props) {
  const { invitation, isWithdrawn, isShown, fetchedAt, alone, disabled, joining, declining } = props;
  const { organizationName, inviter, role, spaces, expiresAt } = invitation;
  // Comes before the card with buttons, so a withdrawn invitation can't be answered, whatever the
  // other props say. The note still folds away through `isShown`.
  if (isWithdrawn)
    return (
      <Fold shown={isShown}>
        <InvitationCard
          greyed
          organization={organizationName}
          tag="Withdrawn"
          line={`Ask an admin at ${organizationName} to invite you again.`}
        />
      </Fold>
    );
  // An invitation that stands alone gets larger buttons and a more visible Decline.
  const size = alone ? "md" : "sm";
  return (
    <Fold shown={isShown}>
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
          pending={declining}
          onClick={props.onDecline}
        >
          Decline
        </Button>
        <Button
          size={size}
          aria-label={`Join ${organizationName}`}
          disabled={disabled}
          pending={joining}
          onClick={props.onJoin}
        >
          Join
        </Button>
      </InvitationCard>
    </Fold>
  );
}
