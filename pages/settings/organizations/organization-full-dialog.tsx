/*
 * Shows a dialog saying that an organization is full, worded by member limit and by whether the
 * reader is an admin. The parent owns the open state; the button and the dialog's own closing both
 * report through `onClose`.
 */
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";

interface Props {
  readonly open: boolean;
  readonly organization: string;
  /** 0 when nobody told it. */
  readonly limit: number;
  readonly admin: boolean;
  readonly onClose: () => void;
}

/** Tells that an organization has as many members as its plan includes. */
export function OrganizationFullDialog({ open, organization, limit, admin, onClose }: Props) {
  return (
    <Dialog
      open={open}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      title={`${organization} is full`}
      description={fullText(limit, admin)}
    >
      <DialogFooter>
        <Button onClick={onClose}>Done</Button>
      </DialogFooter>
    </Dialog>
  );
}

/**
 * A limit of 0 counts as unknown and gives wording without a number. With `limit` 5 and `admin`
 * false the text starts "It already has 5 members, the most a plan includes."
 */
function fullText(limit: number, admin: boolean): string {
  if (admin) {
    const most = limit ? `up to ${limit} members` : "a limited number of members";
    return `A plan includes ${most}, and this organization has them. Remove a member to make room, or contact Zumo about an Enterprise plan for a larger team.`;
  }
  const most = limit ? `${limit} members, the most a plan includes` : "the most members a plan includes";
  return `It already has ${most}. Ask an organization admin to make room, then select Join again.`;
}
