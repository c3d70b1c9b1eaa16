import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import {
  OrganizationRole,
  type MemberInvitation,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { formatShortDate } from "~/pages/ui/format.ts";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { PersonRow } from "~/pages/ui/rows.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { SteadyText } from "../steady-text.tsx";
import { roleLabel } from "./roles.ts";
import type { useInvitationActions } from "./use-invitation-actions.ts";

interface InvitationListProps {
  readonly invitations: readonly MemberInvitation[];
  /** When the list was fetched, which tells what has expired. */
  readonly now: number;
  readonly actions: ReturnType<typeof useInvitationActions>;
}

/** Whom the organization waits for. */
export function InvitationList({ invitations, now, actions }: InvitationListProps) {
  const isAdmin = useOrganization().role === OrganizationRole.ADMIN;
  const { resend, cancel, sentId } = actions;
  return (
    <ul>
      {invitations.map(({ id, email, role, expiresAt }) => {
        const isExpired = !!expiresAt && timestampMs(expiresAt) <= now;
        return (
          <PersonRow
            key={id}
            email={email}
            detail={
              <>
                {isExpired ? "Expired" : "Pending"} · {roleLabel(role)}
                <br />
                {isExpired ? "Expired" : "Expires"} {formatShortDate(expiresAt && timestampDate(expiresAt))}
              </>
            }
          >
            {isAdmin && (
              <>
                <Button
                  variant="secondary"
                  size="sm"
                  disabled={resend.isPending}
                  pending={resend.isPending && resend.variables === id}
                  onClick={() => resend.mutate(id)}
                >
                  <SteadyText texts={["Resend", "Sent"]} current={sentId === id ? 1 : 0} />
                </Button>
                <CloseButton
                  label={`Cancel invitation for ${email}`}
                  disabled={cancel.isPending}
                  pending={cancel.isPending && cancel.variables === id}
                  onClick={() => cancel.mutate(id)}
                />
              </>
            )}
          </PersonRow>
        );
      })}
    </ul>
  );
}
