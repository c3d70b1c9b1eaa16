/*
 * Explains why this Mac can't be used from the active organization and offers the ways out: switch
 * to its organization, connect it here, or connect it and give up files that only it has. Text and
 * buttons follow from the situation the caller worked out, and requests go through the actions
 * passed in. A plain connect sends an empty `discardKept`; `kept.confirm` is sent only when the
 * person confirms in the dialog.
 */
import { useState } from "react";
import {
  type LocalComputer,
  LocalComputerItem,
  LocalComputerKeep,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { fileCountText } from "../mac-texts.ts";
import { KeptExamplesList } from "./kept-examples-list.tsx";
import { foreignMacText, type MacSituation } from "./mac-situation.ts";
import type { MacActions } from "./use-mac-actions.ts";

interface ForeignMacProps {
  readonly mac: LocalComputer;
  readonly situation: MacSituation;
  readonly actions: MacActions;
}

/** A button that names an organization takes as many lines as the name needs. */
const namingClass = "h-auto min-h-8 shrink py-1.5 text-start wrap-anywhere whitespace-normal";

/** A Mac that belongs to another organization or account, and the ways to use it. */
export function ForeignMac({ mac, situation, actions }: ForeignMacProps) {
  const { heldBy, isElsewhere, home, here, activeWorkspaceId } = situation;
  const { connect, switchTo, isSwitching, question, openItem, isOpening, isBusy } = actions;
  const [isAsking, setAsking] = useState(false);
  // Kept files matter only while they are the reason the Mac is held. Under any other reason this
  // is undefined, and the list, the danger button and the dialog all stay away.
  const kept = heldBy === LocalComputerKeep.FILES ? mac.kept : undefined;
  // Without an active organization there is no workspace to connect to, so both ways of connecting
  // are disabled.
  const cannotConnect = isBusy || activeWorkspaceId === "";
  // `replace` is true because the Mac is enrolled elsewhere; the reconnect button in the checklist
  // sends false.
  const connectHere = (discardKept = "") =>
    connect.mutate({ workspaceId: activeWorkspaceId, replace: true, discardKept });
  return (
    <>
      <p role="status">
        {connect.isPending ? "Connecting this Mac…" : foreignMacText(situation, kept?.files ?? 0n)}
      </p>
      {kept && !connect.isPending && <KeptExamplesList kept={kept} />}
      <div className="flex flex-wrap gap-2">
        {isElsewhere && (
          <Button
            variant="secondary"
            size="sm"
            className={namingClass}
            pending={isSwitching}
            disabled={isBusy}
            onClick={() => switchTo(mac.workspaceId)}
          >
            Switch to {home}
          </Button>
        )}
        <Button
          variant="secondary"
          size="sm"
          className={namingClass}
          pending={connect.isPending && connect.variables.replace}
          disabled={cannotConnect}
          onClick={() => connectHere()}
        >
          Connect this Mac to {here}
        </Button>
        {heldBy === LocalComputerKeep.UNCHECKED && (
          <Button
            variant="secondary"
            size="sm"
            pending={isOpening(LocalComputerItem.FILE_SYSTEM_SETTINGS)}
            onClick={() => openItem.mutate(LocalComputerItem.FILE_SYSTEM_SETTINGS)}
          >
            Open System Settings…
          </Button>
        )}
        {kept && (
          <Button variant="danger-soft" size="sm" disabled={cannotConnect} onClick={() => setAsking(true)}>
            Remove anyway…
          </Button>
        )}
      </div>
      {question}
      {kept && (
        <ConfirmDialog
          open={isAsking}
          onOpenChange={setAsking}
          title={`Remove ${fileCountText(kept.files)}?`}
          description={`Connecting this Mac to ${here} deletes ${fileCountText(kept.files)} for ${situation.owner} that only this Mac has, in ${kept.spaces.join(", ")}. They aren’t on Zumo, so they can’t be recovered.`}
          action="Remove and connect"
          onConfirm={() => {
            // The dialog closes first, as the progress of the request shows in the status text of
            // the card.
            setAsking(false);
            // This comes from the same `kept` as the listed examples and the count, so the consent
            // matches what the dialog showed.
            connectHere(kept.confirm);
          }}
        >
          <KeptExamplesList kept={kept} />
        </ConfirmDialog>
      )}
    </>
  );
}
