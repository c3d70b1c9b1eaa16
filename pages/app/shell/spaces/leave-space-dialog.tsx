/*
 * Asks for confirmation before the person leaves a Space, and words the consequence by whether
 * anyone else is in it. Confirming removes the person's own membership through the service. That
 * call is handed to the away helper as a function, so the helper decides when it runs, and the
 * helper also supplies where the focus goes afterwards.
 */
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { useUserId } from "~/pages/base/people.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import type { SpaceAway } from "./space-away.ts";

interface LeaveSpaceDialogProps {
  readonly workspaceId: string;
  readonly space: Space;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly away: SpaceAway;
  /** The person is out, and everything shown knows it. */
  readonly onLeft?: () => void;
}

export function LeaveSpaceDialog(props: LeaveSpaceDialogProps) {
  const { workspaceId, space, open, onOpenChange, away, onLeft } = props;
  const userId = useUserId();
  // True when no member has another user id, which also holds for an empty member list. With
  // members "a" and "b", "a" reads that the files and chat close for them; with "a" alone, that
  // the Space is archived.
  const isLast = space.members.every((member) => member.userId === userId);
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onOpenChange}
      finalFocus={away.finalFocus}
      title={`Leave ${space.name}?`}
      description={
        isLast
          ? "You’re the last one in it, so it’s archived and its files and chats close."
          : "Its files and your chat in it close for you until someone adds you back."
      }
      action="Leave Space"
      onDone={onLeft}
      onConfirm={() =>
        away.leave(() => spaceClient.removeSpaceMember({ workspaceId, spaceId: space.id, userId }))
      }
    />
  );
}
