import { useNavigate } from "@tanstack/react-router";
import { useEffect } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { useHasSpaces } from "~/pages/base/organization-flags.ts";
import { BotCard } from "~/pages/settings/bot/bot-card.tsx";
import { useSpaces } from "~/pages/threads/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/threads/tabs/home-panel-search.ts";
import { ShortcutsDialog } from "./help/shortcuts-dialog.tsx";
import { NewSpaceDialog } from "./spaces/new-space-dialog.tsx";
import { SpaceDialogs } from "./spaces/space-dialogs.tsx";
import type { SpaceDialogSection } from "./spaces/space-options-menu.tsx";

interface SpaceDialog {
  readonly space: Space;
  readonly section: SpaceDialogSection;
}

export type ShellDialog = "search" | "new-space" | "about" | "shortcuts" | SpaceDialog;

export interface Opening {
  /** Of the dialog that was opened last. It stays known while it fades away. */
  readonly dialog?: ShellDialog;
  readonly isOpen: boolean;
  /** Grows with every opening, so that each starts afresh. */
  readonly count: number;
}

interface OpenedDialogProps extends Opening {
  readonly workspaceId: string;
  readonly isSignedIn: boolean;
  /** Finds the bot's entry, which takes the focus when a Space is gone. */
  readonly home: () => HTMLElement | null;
  readonly close: () => void;
}

/** The dialog that was opened last, with all that these dialogs are made of. */
export function OpenedDialog({
  workspaceId,
  isSignedIn,
  home,
  dialog,
  isOpen,
  count,
  close,
}: OpenedDialogProps) {
  const bot = useBotIdentity();
  const hasSpaces = useHasSpaces();
  const panel = useHomePanelSearch();
  const navigate = useNavigate();
  const change = { open: isOpen, onOpenChange: (next: boolean) => !next && close() };
  return (
    <>
      {dialog === "about" && bot.workspace && <BotCard key={count} workspace={bot.workspace} {...change} />}
      {isSignedIn && dialog === "shortcuts" && <ShortcutsDialog key={count} {...change} />}
      {typeof dialog === "object" && (
        <ListedSpaceDialogs
          key={count}
          workspaceId={workspaceId}
          {...dialog}
          isOpen={isOpen}
          onClose={close}
          home={home}
        />
      )}
      {/* It keeps what was typed until the next time. */}
      {isSignedIn && hasSpaces && (
        <NewSpaceDialog
          workspaceId={workspaceId}
          open={isOpen && dialog === "new-space"}
          onOpenChange={change.onOpenChange}
          onCreated={(space) => void navigate({ to: "/", search: { ...panel, space } })}
        />
      )}
    </>
  );
}

interface ListedSpaceDialogsProps extends SpaceDialog {
  readonly workspaceId: string;
  readonly isOpen: boolean;
  readonly onClose: () => void;
  readonly home: () => HTMLElement | null;
}

/** The dialogs of a Space as the list has it now. They close when it leaves the list. */
function ListedSpaceDialogs({ space, section, isOpen, ...rest }: ListedSpaceDialogsProps) {
  const { onClose } = rest;
  const { list, pending, failed } = useSpaces(rest.workspaceId);
  const current = list.find(({ id }) => id === space.id);
  const isGone = !current && !pending && !failed;
  useEffect(() => {
    if (isGone) onClose();
  }, [isGone, onClose]);
  return <SpaceDialogs {...rest} space={current ?? space} shown={isOpen && !isGone ? section : undefined} />;
}
