/*
 * Shows either one line for reconnecting or the lines of a connected Mac: its drive, the files it
 * kept, its tools and the approval for background work. Being stopped is decided first and wins
 * over a connected state, so a Mac that is reported as disconnected gets only the reconnect line.
 * In the remaining states the list has no items and hides itself.
 */
import {
  type LocalComputer,
  LocalComputerBackground,
  LocalComputerItem,
  LocalComputerState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { isPresentableMessage } from "~/pages/api/errors.ts";
import { Button } from "~/pages/ui/button.tsx";
import { DriveRow } from "./drive-row.tsx";
import { KeptFilesList } from "./kept-files-list.tsx";
import { MacChecklistItem } from "./mac-checklist-item.tsx";
import type { MacSituation } from "./mac-situation.ts";
import { ToolsLine } from "./tools-line.tsx";
import type { MacActions } from "./use-mac-actions.ts";

const { CONNECTED, REMOVED, STOPPED } = LocalComputerState;

interface MacChecklistProps {
  readonly mac: LocalComputer;
  readonly situation: MacSituation;
  readonly actions: MacActions;
}

/** What of this Mac works, and what waits for the person. */
export function MacChecklist({ mac, situation, actions }: MacChecklistProps) {
  const { state, isDisconnected } = situation;
  // A running connect counts as stopped, so the line that tells its progress stays until the
  // request ends, even if the Mac's state changes meanwhile.
  const isStopped = state === STOPPED || state === REMOVED || isDisconnected || actions.connect.isPending;
  return (
    <ul className="grid gap-3 empty:hidden">
      {isStopped ? (
        <ReconnectLine mac={mac} situation={situation} connect={actions.connect} />
      ) : (
        state === CONNECTED && <ConnectedLines mac={mac} actions={actions} />
      )}
    </ul>
  );
}

interface ReconnectLineProps extends Pick<MacChecklistProps, "mac" | "situation"> {
  readonly connect: MacActions["connect"];
}

function ReconnectLine({ mac, situation, connect }: ReconnectLineProps) {
  // `target` is the Mac's own workspace, or the active one if it has none. When both are empty
  // there is nowhere to connect, and the button is disabled.
  const { state, target, isConnecting, isDisconnected } = situation;
  // The order decides what the person reads: a running connect hides older reasons, and a
  // disconnect outranks the Mac's error. A removed Mac with a presentable error shows that error,
  // not the sentence about the admin.
  const text = connect.isPending
    ? "Connecting this Mac…"
    : isDisconnected
      ? "This Mac was disconnected from Zumo, as when its setup there was lost. Reconnect to set it up again."
      : isPresentableMessage(mac.error)
        ? mac.error
        : state === REMOVED
          ? "An admin removed this Mac."
          : "Zumo stopped working on this Mac.";
  return (
    <MacChecklistItem
      action={
        <Button
          variant="secondary"
          size="sm"
          pending={isConnecting}
          disabled={target === ""}
          onClick={() => connect.mutate({ workspaceId: target, replace: false })}
        >
          Reconnect this Mac
        </Button>
      }
    >
      {text}
    </MacChecklistItem>
  );
}

/**
 * A Mac without a drive loses both drive lines but keeps the others.
 */
function ConnectedLines({ mac, actions }: Pick<MacChecklistProps, "mac" | "actions">) {
  const { openItem, isOpening, keptFiles, install } = actions;
  const { DRIVE, BACKGROUND_SETTINGS } = LocalComputerItem;
  return (
    <>
      {mac.drive && (
        <DriveRow drive={mac.drive} opening={isOpening(DRIVE)} openDrive={() => openItem.mutate(DRIVE)} />
      )}
      {mac.drive && mac.drive.kept > 0n && (
        <KeptFilesList drive={mac.drive} removing={keptFiles.isRemoving} onRemove={keptFiles.remove} />
      )}
      <ToolsLine mac={mac} install={install} />
      {mac.background === LocalComputerBackground.NEEDS_APPROVAL && (
        <MacChecklistItem
          action={
            <Button
              variant="secondary"
              size="sm"
              pending={isOpening(BACKGROUND_SETTINGS)}
              onClick={() => openItem.mutate(BACKGROUND_SETTINGS)}
            >
              Open System Settings…
            </Button>
          }
        >
          macOS needs your OK to keep Zumo working after you quit it.
        </MacChecklistItem>
      )}
    </>
  );
}
