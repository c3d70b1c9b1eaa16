import { useIsMutating, useMutation, useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useId, useRef, useState } from "react";
import { longestName, longestSpacePurpose } from "~/packages/agreed/limits.ts";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { Button } from "~/pages/ui/button.tsx";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";
import { useCanManageSpace } from "./can-manage-space.ts";
import type { SpaceAway } from "./space-away.ts";
import { SpaceMembers } from "./space-members.tsx";

interface SpaceSettingsDialogProps {
  readonly workspaceId: string;
  readonly space: Space;
  /** Nothing while it is closed. */
  readonly section: "people" | "general" | undefined;
  readonly away: SpaceAway;
  readonly onClose: () => void;
}

export function SpaceSettingsDialog({
  workspaceId,
  space,
  section,
  away,
  onClose,
}: SpaceSettingsDialogProps) {
  const shown = useClosingValue(section);
  const [isEdited, setEdited] = useState(false);
  const picker = useRef<HTMLInputElement>(null);
  if (!section && isEdited) setEdited(false);
  const isSending = useIsMutating({ mutationKey: queryKeys.spaces(workspaceId) }) > 0;
  const shared = { workspaceId, space, away, onClose, onEdit: setEdited };
  return (
    <Dialog
      open={section !== undefined}
      onOpenChange={(open) => !open && !isSending && onClose()}
      closesBeside={!isEdited}
      title={shown === "people" ? "People" : "Space settings"}
      description={space.name}
      // Whoever shares a Space types a name first.
      initialFocus={shown === "people" ? picker : undefined}
      finalFocus={away.finalFocus}
    >
      {shown === "people" ? <SpaceMembers {...shared} picker={picker} /> : <GeneralSettings {...shared} />}
    </Dialog>
  );
}

type GeneralSettingsProps = Omit<SpaceSettingsDialogProps, "section"> & {
  /** Something stands in the fields that a slip of the hand would lose. */
  readonly onEdit: (isEdited: boolean) => void;
};

function GeneralSettings({ workspaceId, space, away, onClose, onEdit }: GeneralSettingsProps) {
  const queries = useQueryClient();
  const ids = { name: useId(), purpose: useId() };
  // What nobody typed stays the Space's own, which others may change meanwhile.
  const [typedName, setName] = useState<string>();
  const [typedPurpose, setPurpose] = useState<string>();
  const name = typedName ?? space.name;
  const purpose = typedPurpose ?? space.purpose;
  const [isArchiving, setArchiving] = useState(false);
  const mayManage = useCanManageSpace(workspaceId, space);
  const change = {
    ...(name.trim() !== space.name && { name: name.trim() }),
    ...(purpose.trim() !== space.purpose && { purpose: purpose.trim() }),
  };
  const isReady = Object.keys(change).length > 0 && name.trim() !== "";
  const save = useMutation({
    mutationKey: queryKeys.spaces(workspaceId),
    mutationFn: () => spaceClient.updateSpace({ workspaceId, spaceId: space.id, ...change }),
    onSuccess: async () => {
      await queries.invalidateQueries({ queryKey: queryKeys.spaces(workspaceId) });
      onClose();
    },
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isReady && !save.isPending) save.mutate();
  };
  return (
    <>
      <form className="grid gap-4" onChange={() => onEdit(true)} onSubmit={submit}>
        <div className="grid gap-1.5">
          <label htmlFor={ids.name} className="text-row-title">
            Name
          </label>
          <Input
            id={ids.name}
            maxLength={longestName}
            disabled={save.isPending}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </div>
        <div className="grid gap-1.5">
          <label htmlFor={ids.purpose} className="text-row-title">
            What it’s for
          </label>
          <Textarea
            id={ids.purpose}
            maxLength={longestSpacePurpose}
            placeholder="Product shots and the film for the spring line"
            disabled={save.isPending}
            value={purpose}
            onChange={(event) => setPurpose(event.target.value)}
          />
        </div>
        {save.error && <ErrorNotice variant="banner" error={save.error} />}
        <DialogFooter>
          {mayManage && (
            <Button
              variant="danger-soft"
              className="sm:me-auto"
              disabled={save.isPending}
              onClick={() => setArchiving(true)}
            >
              Archive Space
            </Button>
          )}
          <Button variant="secondary" disabled={save.isPending} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" pending={save.isPending} disabled={!isReady}>
            Save
          </Button>
        </DialogFooter>
      </form>
      <ConfirmDialog
        open={isArchiving}
        onOpenChange={setArchiving}
        onDone={onClose}
        title={`Archive ${space.name}?`}
        description="Its files and everyone’s chats in it close for good."
        action="Archive Space"
        onConfirm={() => away.leave(() => spaceClient.archiveSpace({ workspaceId, spaceId: space.id }))}
      />
    </>
  );
}
