/*
 * Draws the card for the Mac the app runs on, joining what the Mac reports about itself with its
 * entry in the organization's list. `macSituation` condenses the report, the place and a running
 * connect into one value, which steers the status, the details, the errors and the body. The body
 * explains a foreign Mac, offers enrollment to a new one and shows a checklist otherwise. The
 * actions are created once here and handed down, so the parts share their pending and error state.
 * Either the report or the list entry may be missing, and the card then shows what it has.
 */
import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, type RefObject, useEffect, useRef, useState } from "react";
import { type Computer, ComputerConnection } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import {
  type LocalComputer,
  LocalComputerMenuBar,
  LocalComputerState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { errorMessage, isPresentableMessage } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { computerSharingText, computerSpecLabel, joinFacts } from "../computer-texts.ts";
import { ComputerCard } from "../computers/computer-card.tsx";
import { ShareComputerButton } from "../computers/share-computer-dialog.tsx";
import { connectErrorText, macUnsupportedText } from "../mac-texts.ts";
import { MacSetupDialog } from "../setup/mac-setup-dialog.tsx";
import { StatusDot } from "../status-dot.tsx";
import { ForeignMac } from "./foreign-mac.tsx";
import { MacChecklistItem } from "./mac-checklist-item.tsx";
import { MacChecklist } from "./mac-checklist.tsx";
import { type MacSituation, macSituation, macStatus } from "./mac-situation.ts";
import { type MacActions, useMacActions } from "./use-mac-actions.ts";
import { useMacPlace } from "./use-mac-place.ts";

const { NOT_CONNECTED, CONNECTED, STOPPED, REMOVED, SIGNED_OUT, UNSPECIFIED } = LocalComputerState;

interface ThisMacCardProps {
  readonly mac: LocalComputer | undefined;
  readonly streamError: string;
  /** Its entry in the organization's list. */
  readonly computer: Computer | undefined;
}

/** The Mac that the app runs on: what it is, whether it works, and what it needs. */
export function ThisMacCard({ mac, streamError, computer }: ThisMacCardProps) {
  const { organizationId, ...place } = useMacPlace(mac);
  const actions = useMacActions();
  const card = useRef<HTMLElement>(null);
  // Passing the running connect lets a Mac that isn't foreign read as connecting from the moment
  // of the request, before its own state changes.
  const situation = macSituation(mac, place, actions.connect.isPending);
  useFreshList(organizationId, situation.state === CONNECTED);
  // A missing `computer` passes the last test, so the share button checks for it separately.
  const mayShare =
    !situation.isForeign &&
    situation.state !== REMOVED &&
    computer?.connection !== ComputerConnection.REVOKED;
  // The stream's error shows only when the Mac and the actions have nothing to tell.
  const error = errorText(mac, situation, actions) || streamError;
  return (
    <ComputerCard
      ref={card}
      label="This Mac"
      form={computer?.form}
      name={mac?.name || computer?.name || "This Mac"}
      badge={<Chip variant="tag">This Mac</Chip>}
      details={detailsText(situation.state, computer)}
      status={<Status situation={situation} />}
      action={computer && mayShare && <ShareComputerButton computer={computer} />}
    >
      {/* There is room for it only when something in it has anything to say. */}
      <div className="mt-4 grid gap-3 [&:not(:has(>:not(:empty)))]:hidden">
        {mac && <Needs mac={mac} situation={situation} actions={actions} card={card} />}
        {mac?.menuBar === LocalComputerMenuBar.HIDDEN && <HiddenMenuBar action={actions.showMenuBar} />}
        {!!mac?.restart && <p role="status">{mac.restart}</p>}
        {!!error && <ErrorNotice>{error}</ErrorNotice>}
      </div>
    </ComputerCard>
  );
}

function Status({ situation }: { readonly situation: MacSituation }): ReactNode {
  const status = macStatus(situation);
  if (!status) return null;
  if (status.mark !== "busy") return <StatusDot on={status.mark === "on"} label={status.text} />;
  return (
    <span className="inline-flex items-center gap-2">
      <Spinner size="sm" />
      {status.text}
    </span>
  );
}

interface NeedsProps {
  readonly mac: LocalComputer;
  readonly situation: MacSituation;
  readonly actions: MacActions;
  readonly card: RefObject<HTMLElement | null>;
}

function Needs({ mac, situation, actions, card }: NeedsProps) {
  // This state lives outside the branches below, so the setup dialog stays open when a connect
  // replaces the enroll button with the checklist.
  const [isSettingUp, setSettingUp] = useState(false);
  const enrollButton = useRef<HTMLButtonElement>(null);
  const { isForeign, isDisconnected, state, target } = situation;
  // A running connect or a reported disconnect takes the Mac out of this case, so the checklist
  // with its reconnect line shows instead of the enroll button.
  const isNew = state === NOT_CONNECTED && !isDisconnected && !actions.connect.isPending;
  return (
    <>
      {isForeign ? (
        <ForeignMac mac={mac} situation={situation} actions={actions} />
      ) : isNew ? (
        <Button
          ref={enrollButton}
          size="sm"
          className="w-fit"
          disabled={target === ""}
          onClick={() => setSettingUp(true)}
        >
          Enroll this computer
        </Button>
      ) : (
        <MacChecklist mac={mac} situation={situation} actions={actions} />
      )}
      <MacSetupDialog
        open={isSettingUp}
        onOpenChange={setSettingUp}
        // The button is gone once the Mac is set up.
        finalFocus={() => enrollButton.current ?? card.current}
        mac={mac}
      />
    </>
  );
}

function HiddenMenuBar({ action }: { readonly action: MacActions["showMenuBar"] }) {
  return (
    <ul>
      <MacChecklistItem
        mark="todo"
        action={
          <Button variant="secondary" size="sm" pending={action.isPending} onClick={() => action.mutate()}>
            Show in Menu Bar
          </Button>
        }
      >
        Zumo isn’t in the menu bar.
      </MacChecklistItem>
    </ul>
  );
}

/**
 * Reasons why the Mac can't be described come first, whatever the list says of it. Otherwise the
 * text comes from the list entry, and is empty while there is none.
 */
function detailsText(state: LocalComputerState, computer: Computer | undefined): string {
  const unsupported = macUnsupportedText(state);
  if (unsupported) return unsupported;
  if (state === SIGNED_OUT) return "Sign in to connect this Mac.";
  if (state === UNSPECIFIED) return "Checking this Mac…";
  return computer ? joinFacts(computerSpecLabel(computer), computerSharingText(computer)) : "";
}

/** What went wrong last, or keeps this Mac from working. The card already tells why it holds on to a place. */
function errorText(
  mac: LocalComputer | undefined,
  { heldBy, state }: MacSituation,
  { connect, error }: MacActions,
): string {
  // While something holds the Mac, `foreignMacText` already gives the reason, so the connect error
  // and the Mac's own error are both left out. The actions' `error` still shows.
  const isHeld = heldBy !== undefined;
  if (connect.error && !isHeld) return connectErrorText(connect.error, mac);
  if (error) return errorMessage(error);
  // For a stopped or removed Mac that isn't foreign, the reconnect line already shows a
  // presentable error, so it isn't repeated here.
  if (!mac?.error || isHeld || state === STOPPED || state === REMOVED) return "";
  return isPresentableMessage(mac.error) ? mac.error : "This Mac couldn’t connect to Zumo.";
}

/** A Mac that has just connected gets its entry in the organization's list. */
function useFreshList(organizationId: string, isConnected: boolean): void {
  const queries = useQueryClient();
  // Runs on mount and when the connection or the organization changes, not on every render. A Mac
  // that drops and connects again therefore refreshes the list again, while an empty id refreshes
  // nothing.
  useEffect(() => {
    if (isConnected && organizationId)
      void queries.invalidateQueries({ queryKey: queryKeys.computers(organizationId) });
  }, [queries, organizationId, isConnected]);
}
