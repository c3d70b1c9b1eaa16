/*
 * Draws the rows of an organization's people and carries a press on a row's remove button through
 * to a dialog. The press is sorted by removalStep, and its answer is kept in one state value
 * together with the person's id and name. RemovalDialogs opens the dialog that fits this step, and
 * only the "ask" step can lead to a request. That request is the same whether the viewer leaves or
 * somebody else is removed, but the two are sent and announced differently. List and confirmation
 * read billing through the same query, so they share one cached answer.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import {
  OrganizationRole,
  type OrganizationMember,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { billingQuery } from "~/pages/api/credits.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { useUserId } from "~/pages/base/people.ts";
import { Button } from "~/pages/ui/button.tsx";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { PersonRow } from "~/pages/ui/rows.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { useDeparture } from "../scope/departure.ts";
import { useOrganization } from "../scope/organization-scope.tsx";
import { paysThroughAppStore, removalStep, type RemovalStep } from "./removal.ts";
import { memberRoleOptions, roleLabel, roleName, type RoleName } from "./roles.ts";

interface MemberListProps {
  /**
   * The whole list, whatever the search leaves. Whether someone is alone and how many admins there
   * are is counted here, so a search that leaves one row doesn't make that person look like the
   * last one.
   */
  readonly members: readonly OrganizationMember[];
  /** Those that the search leaves. */
  readonly shown: readonly OrganizationMember[];
  /**
   * Locks the role selects of all rows while one change is under way, not just the select that was
   * used.
   */
  readonly isRoleChanging: boolean;
  readonly onRoleChange: (userId: string, role: RoleName) => void;
}

/**
 * What one press led to. The step is a snapshot: billing or members that are read anew while a
 * dialog is open don't switch it to another dialog.
 */
interface Removal {
  readonly step: RemovalStep;
  readonly userId: string;
  readonly name: string;
}

/** The people of the organization, and the ways out of it. */
export function MemberList({ members, shown, isRoleChanging, onRoleChange }: MemberListProps) {
  const organization = useOrganization();
  const queries = useQueryClient();
  const viewerId = useUserId();
  const { data: billing } = useQuery(billingQuery(organization.id));
  const [removal, setRemoval] = useState<Removal>();
  const isAdmin = organization.role === OrganizationRole.ADMIN;
  // A sole member gets neither a role select nor a remove button, so the list offers no way to
  // leave an organization without people.
  const isAlone = members.length === 1;

  // Decides the step before any dialog opens. It works with the billing that is cached at the
  // press; while that is still undefined, removing somebody else comes out as "ask".
  const startRemoval = ({ userId, name }: OrganizationMember) => {
    const step = removalStep(userId, viewerId, members, billing);
    // They may have cancelled since.
    if (step === "pays-for-plan")
      void queries.invalidateQueries({ queryKey: billingQuery(organization.id).queryKey });
    // The dialog opens with the step found above and doesn't wait for fresh billing. The refetch
    // serves the next press: once billing carries an end for the payment, the same button leads to
    // "ask".
    setRemoval({ step, userId, name });
  };
  return (
    <>
      <ul>
        {shown.map((member) => {
          const { userId, name, email, role, imageId, testAccount } = member;
          const isViewer = userId === viewerId;
          return (
            <PersonRow
              key={userId}
              name={isViewer && name ? `${name} (you)` : name}
              email={email}
              imageId={imageId}
              note={testAccount ? "Test account" : undefined}
              detail={
                isAdmin && billing?.appStoreSubscriberId === userId
                  ? "Pays for the plan through the App Store"
                  : undefined
              }
            >
              {isAdmin && !isAlone ? (
                <Select
                  aria-label={`Role for ${name}`}
                  size="sm"
                  className="w-28"
                  items={memberRoleOptions}
                  value={roleName(role)}
                  disabled={isRoleChanging}
                  onValueChange={(next) => onRoleChange(userId, next)}
                />
              ) : (
                <span className="text-meta">{roleLabel(role)}</span>
              )}
              {!isAlone &&
                (isAdmin || isViewer ? (
                  <CloseButton
                    label={isViewer ? "Leave organization" : `Remove ${name}`}
                    onClick={() => startRemoval(member)}
                  />
                ) : (
                  // The roles stand in one line.
                  <span className="w-8" />
                ))}
            </PersonRow>
          );
        })}
      </ul>
      <RemovalDialogs removal={removal} onClose={() => setRemoval(undefined)} />
    </>
  );
}

/**
 * An undefined removal means that all the dialogs are closed.
 */
interface RemovalDialogsProps {
  readonly removal: Removal | undefined;
  readonly onClose: () => void;
}

/**
 * Keeps the three dialogs mounted and opens at most one, because a removal has a single step.
 */
function RemovalDialogs({ removal, onClose }: RemovalDialogsProps) {
  // The open flags below follow removal itself and drop as soon as it is cleared. Id and name are
  // taken from this value instead, so the texts don't hang on the state that closing empties.
  const shown = useClosingValue(removal);
  // An empty name falls back as well as a missing one, which is why this is not a nullish check.
  // The title then reads "Remove member?".
  const name = shown?.name || "member";
  return (
    <>
      <ConfirmRemoval
        open={removal?.step === "ask"}
        userId={shown?.userId ?? ""}
        name={name}
        onClose={onClose}
      />
      <Explanation
        open={removal?.step === "needs-admin"}
        title="You're the only admin"
        text="Others remain in this organization, and it needs an admin. Make someone else an admin first, then you can leave."
        onClose={onClose}
      />
      <Explanation
        open={removal?.step === "pays-for-plan"}
        title={`${name} pays for this plan`}
        text="Their App Store subscription pays for this organization's plan, and only they can cancel it, in their iPhone's Settings. Apple would keep charging them after they are removed, so ask them to cancel it first. The plan then runs to the end of the time they paid for."
        onClose={onClose}
      />
    </>
  );
}

interface ConfirmRemovalProps {
  readonly open: boolean;
  /**
   * Empty as long as nobody was picked; the dialog is closed then, so no request goes out with it.
   */
  readonly userId: string;
  readonly name: string;
  readonly onClose: () => void;
}

/**
 * Shows one of two confirmations, depending on whether the picked person is the viewer.
 */
function ConfirmRemoval({ open, userId, name, onClose }: ConfirmRemovalProps) {
  const { id: organizationId, name: organizationName } = useOrganization();
  const viewerId = useUserId();
  const { data: billing } = useQuery(billingQuery(organizationId));
  const { depart, onDone } = useDeparture(organizationId);
  // Only prepares the request. Each branch hands it on, to depart or to doOnce, which decide when
  // it runs.
  const remove = () => organizationClient.removeMember({ organizationId, userId });
  // Leaving takes the viewer's own access away, so it goes through useDeparture, whose onDone is
  // given to the dialog too. Removing another person leaves the viewer where they are and needs
  // neither.
  if (userId === viewerId)
    return (
      <ConfirmDialog
        open={open}
        onOpenChange={onClose}
        onDone={onDone}
        title="Leave this organization?"
        description="You'll lose access to this organization and your profile in it. An admin can invite you again."
        action="Leave organization"
        onConfirm={async () => {
          // The toast waits for the departure. If that fails, the error passes out of onConfirm to
          // the dialog and no success is announced.
          await depart(remove);
          toast(`You left ${organizationName}`);
        }}
      >
        {paysThroughAppStore(viewerId, billing) && (
          <p className="rounded-xl bg-warning-tint px-4 py-3 text-sm">
            Leaving doesn't cancel your App Store subscription, which goes on charging you for this
            organization. Cancel it in your iPhone's Settings so you're not charged again.
          </p>
        )}
      </ConfirmDialog>
    );
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onClose}
      title={`Remove ${name}?`}
      description="Organization access and the organization profile will be removed. An admin can invite this person again."
      action="Remove member"
      onConfirm={async () => {
        // The key joins organization and person, so removals of different people are kept apart. A
        // not-found error is named to doOnce because a repeated removal may meet a person who is
        // already gone.
        await doOnce(`remove ${organizationId} ${userId}`, remove, isNotFound);
        toast(`${name} removed`);
      }}
    />
  );
}

interface ExplanationProps {
  readonly open: boolean;
  readonly title: string;
  readonly text: string;
  readonly onClose: () => void;
}

/**
 * A dialog with nothing to confirm: the button and any other way of closing it both end in
 * onClose, and no request is sent.
 */
function Explanation({ open, title, text, onClose }: ExplanationProps) {
  return (
    <Dialog open={open} onOpenChange={onClose} title={title} description={text}>
      <DialogFooter>
        <Button onClick={onClose}>Done</Button>
      </DialogFooter>
    </Dialog>
  );
}
