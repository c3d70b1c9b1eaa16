/*
 * Turns the drive's state into one checklist line: plain text while it starts or is off, and its
 * path with a button once it is mounted.
 */
import { type LocalDrive, LocalDriveState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { isPresentableMessage } from "~/pages/api/errors.ts";
import { Button } from "~/pages/ui/button.tsx";
import { driveOffText } from "../mac-texts.ts";
import { MacChecklistItem } from "./mac-checklist-item.tsx";

interface DriveRowProps {
  readonly drive: LocalDrive;
  readonly opening: boolean;
  readonly openDrive: () => void;
}

/** The drive on this Mac, and the way to it. */
export function DriveRow({ drive, opening, openDrive }: DriveRowProps) {
  if (drive.state === LocalDriveState.STARTING)
    return <MacChecklistItem>Starting the Zumo drive…</MacChecklistItem>;
  // Any state other than starting or mounted ends here, so the button below is offered for a
  // mounted drive only.
  if (drive.state !== LocalDriveState.MOUNTED)
    return <MacChecklistItem>{driveOffText(drive)}</MacChecklistItem>;
  // A point of `/Users/ana/Zumo` shows as `~/Zumo`; a path outside `/Users` shows whole.
  return (
    <MacChecklistItem
      action={
        <Button variant="secondary" size="sm" pending={opening} onClick={openDrive}>
          Open in Finder
        </Button>
      }
    >
      Zumo drive at {drive.point.replace(/^\/Users\/[^/]+/, "~")}
      {isPresentableMessage(drive.message) && <p className="text-meta">{drive.message}</p>}
    </MacChecklistItem>
  );
}
