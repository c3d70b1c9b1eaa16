import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useInfiniteQuery, useMutation, useQueryClient } from "@tanstack/react-query";
import { type FormEvent, type RefObject, useState } from "react";
import type { Space, SpaceInvitation, SpaceMember } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { useIsWorkspaceAdmin, useUserId } from "~/pages/base/people.ts";
import { personLabel } from "~/pages/threads/data/space-people.ts";
import { spacesQuery } from "~/pages/threads/data/spaces.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { listOf } from "~/pages/ui/format.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { CloseIcon } from "~/pages/ui/icons.tsx";
import { PersonRow } from "~/pages/ui/rows.tsx";
import { useCanManageSpace } from "./can-manage-space.ts";
import { LeaveSpaceDialog } from "./leave-space-dialog.tsx";
import { pickedText } from "./people-choices.ts";
import { PeoplePicker } from "./people-picker.tsx";
import { type PickedPerson, recipients } from "./picked-people.ts";
import type { SpaceAway } from "./space-away.ts";

interface SpaceMembersProps {
  readonly workspaceId: string;
  readonly space: Space;
  readonly away: SpaceAway;
  /** Closes the dialog around it. */
  readonly onClose: () => void;
  /** People are chosen and not added yet, or no longer. */
  readonly onEdit: (isEdited: boolean) => void;
  /** The field in which they are picked. */
  readonly picker: RefObject<HTMLInputElement | null>;
}

/** Who is in a Space, who is invited, and who else may come. */
export function SpaceMembers(props: SpaceMembersProps) {
  const { workspaceId, space, away, onClose, onEdit, picker } = props;
  const userId = useUserId();
  const isAdmin = useIsWorkspaceAdmin(workspaceId);
  const canManage = useCanManageSpace(workspaceId, space);
  const [chosen, setChosen] = useState<readonly PickedPerson[]>([]);
  const choose = (people: readonly PickedPerson[]) => {
    setChosen(people);
    onEdit(people.length > 0);
  };
  const [isLeaving, setLeaving] = useState(false);
  const [removed, setRemoved] = useState<SpaceMember>();
  const [isRemoving, setRemoving] = useState(false);
  // An invitation counts as expired if it was when the list was read. So no row changes by itself while people look.
  const { dataUpdatedAt: listedAt } = useInfiniteQuery({ ...spacesQuery(workspaceId), enabled: false });
  const isExpired = ({ expiresAt }: SpaceInvitation) =>
    !!expiresAt && timestampDate(expiresAt).getTime() <= listedAt;
  const add = useAddToSpace(workspaceId, space.id);
  const resend = useAddToSpace(workspaceId, space.id);
  const error = add.error ?? resend.error;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (chosen.length === 0 || add.isPending || resend.isPending) return;
    resend.reset();
    add.mutate(chosen, { onSuccess: () => choose([]) });
    // The button that was pressed has done its work.
    picker.current?.focus();
  };
  return (
    <>
      <ul className={cardVariants({ surface: "flat", padding: "none" })}>
        {space.members.map((member) => (
          <MemberRow
            key={member.userId}
            member={member}
            isCreator={member.userId === space.createdBy}
            onLeave={member.userId === userId ? () => setLeaving(true) : undefined}
            onRemove={
              canManage
                ? () => {
                    setRemoved(member);
                    setRemoving(true);
                  }
                : undefined
            }
          />
        ))}
        {space.invitations.map((invitation) => {
          const { email } = invitation;
          const isResent = resend.variables?.[0]?.email === email;
          const mayResend =
            isAdmin && (isExpired(invitation) || (isResent && (resend.isError || resend.isPending)));
          return (
            <PersonRow
              key={email}
              email={email}
              detail={isExpired(invitation) ? "Invitation expired" : "Invited"}
            >
              {mayResend && (
                <Button
                  variant="secondary"
                  size="xs"
                  pending={isResent && resend.isPending}
                  disabled={resend.isPending || add.isPending}
                  onClick={() => {
                    add.reset();
                    resend.mutate([{ email }]);
                  }}
                >
                  Resend
                </Button>
              )}
            </PersonRow>
          );
        })}
      </ul>
      <form className="grid gap-4" onSubmit={submit}>
        <PeoplePicker
          workspaceId={workspaceId}
          value={chosen}
          onChange={choose}
          excluded={space.members.map((member) => member.userId)}
          invited={space.invitations.filter((one) => !isExpired(one)).map(({ email }) => email)}
          disabled={add.isPending}
          inputRef={picker}
        />
        {error && <ErrorNotice variant="banner" error={error} />}
        <output className="sr-only">{add.isSuccess && addedText(add.variables)}</output>
        <DialogFooter>
          <Button type="submit" pending={add.isPending} disabled={chosen.length === 0 || resend.isPending}>
            Add to Space
          </Button>
        </DialogFooter>
      </form>
      <LeaveSpaceDialog
        workspaceId={workspaceId}
        space={space}
        away={away}
        open={isLeaving}
        onOpenChange={setLeaving}
        onLeft={onClose}
      />
      <ConfirmDialog
        open={isRemoving}
        onOpenChange={setRemoving}
        finalFocus={picker}
        title={`Remove ${removed ? personLabel(removed) : ""}?`}
        description="Its files and their chat in it close for them until someone adds them back."
        action="Remove"
        onConfirm={() => {
          const request = { workspaceId, spaceId: space.id, userId: removed?.userId ?? "" };
          return doOnce(
            `remove ${space.id} ${request.userId}`,
            () => spaceClient.removeSpaceMember(request),
            isNotFound,
          );
        }}
      />
    </>
  );
}

function addedText(picked: readonly PickedPerson[]): string {
  const told = (verb: string, some: readonly PickedPerson[]) =>
    some.length > 0 ? [`${verb} ${listOf(some.map(pickedText))}.`] : [];
  const isMember = ({ person }: PickedPerson) => person !== undefined;
  return [
    ...told("Added", picked.filter(isMember)),
    ...told(
      "Invited",
      picked.filter((one) => !isMember(one)),
    ),
  ].join(" ");
}

interface MemberRowProps {
  readonly member: SpaceMember;
  readonly isCreator: boolean;
  /** Only on the person's own row. */
  readonly onLeave: (() => void) | undefined;
  readonly onRemove: (() => void) | undefined;
}

function MemberRow({ member, isCreator, onLeave, onRemove }: MemberRowProps) {
  const name = personLabel(member);
  return (
    <PersonRow
      name={onLeave ? `${name} (you)` : member.name}
      email={member.email}
      imageId={member.imageId}
      {...(isCreator && { detail: "Made this Space" })}
    >
      {onLeave ? (
        <Button variant="secondary" size="xs" onClick={onLeave}>
          Leave Space
        </Button>
      ) : (
        onRemove && (
          <IconButton label={`Remove ${name}`} onClick={onRemove}>
            <CloseIcon />
          </IconButton>
        )
      )}
    </PersonRow>
  );
}

function useAddToSpace(workspaceId: string, spaceId: string) {
  const queries = useQueryClient();
  const queryKey = queryKeys.spaces(workspaceId);
  return useMutation({
    mutationKey: queryKey,
    mutationFn: (picked: readonly PickedPerson[]) =>
      spaceClient.addSpaceMembers({ workspaceId, spaceId, ...recipients(picked) }),
    onSettled: () => queries.invalidateQueries({ queryKey }),
  });
}
