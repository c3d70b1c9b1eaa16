import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { LeaveSpaceDialog } from "./leave-space-dialog.tsx";
import { useSpaceAway } from "./space-away.ts";
import type { SpaceDialogSection } from "./space-options-menu.tsx";
import { SpaceSettingsDialog } from "./space-settings-dialog.tsx";

interface SpaceDialogsProps {
  readonly workspaceId: string;
  readonly space: Space;
  /** Nothing while they are closed. */
  readonly shown: SpaceDialogSection | undefined;
  readonly onClose: () => void;
  /** Finds what takes the focus when the Space is gone. */
  readonly home: () => HTMLElement | null;
}

/** What the options of a Space open. */
export function SpaceDialogs({ workspaceId, space, shown, onClose, home }: SpaceDialogsProps) {
  const away = useSpaceAway(workspaceId, space, home);
  const shared = { workspaceId, space, away };
  return (
    <>
      <LeaveSpaceDialog {...shared} open={shown === "leave"} onOpenChange={(open) => !open && onClose()} />
      <SpaceSettingsDialog {...shared} section={shown === "leave" ? undefined : shown} onClose={onClose} />
    </>
  );
}
