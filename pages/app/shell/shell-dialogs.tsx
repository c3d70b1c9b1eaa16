import { useNavigate } from "@tanstack/react-router";
import { createContext, type ReactNode, useCallback, useContext, useEffect, useState } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { useHasSpaces } from "~/pages/base/organization-flags.ts";
import { useSpaces } from "~/pages/conversation/live/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/conversation/live/tabs/home-panel-search.ts";
import { ShareSpaceContext } from "~/pages/conversation/screens/share-space-context.ts";
import { BotCard } from "~/pages/settings/bot/bot-card.tsx";
import { ShortcutsDialog } from "./help/shortcuts-dialog.tsx";
import { SearchPalette } from "./palette/search-palette.tsx";
import { NewSpaceDialog } from "./spaces/new-space-dialog.tsx";
import { SpaceDialogs } from "./spaces/space-dialogs.tsx";
import type { SpaceDialogSection } from "./spaces/space-options-menu.tsx";

interface SpaceDialog {
  readonly space: Space;
  readonly section: SpaceDialogSection;
}

type ShellDialog = "search" | "new-space" | "about" | "shortcuts" | SpaceDialog;

export const ShellDialogContext = createContext<(dialog: ShellDialog) => void>(() => undefined);

/** Opens one of the window's own dialogs, from wherever in it. */
export function useShellDialog(): (dialog: ShellDialog) => void {
  return useContext(ShellDialogContext);
}

interface ShellDialogsProps {
  readonly workspaceId: string;
  readonly isSignedIn: boolean;
  /** Finds the bot's entry, which takes the focus when a Space is gone. */
  readonly home: () => HTMLElement | null;
  readonly children: ReactNode;
}

interface Opening {
  /** Of the dialog that was opened last. It stays known while it fades away. */
  readonly dialog?: ShellDialog;
  readonly isOpen: boolean;
  /** Grows with every opening, so that each starts afresh. */
  readonly count: number;
}

/** The one dialog of the window that is open. */
export function ShellDialogs({ workspaceId, isSignedIn, home, children }: ShellDialogsProps) {
  const [{ dialog, isOpen, count }, setOpening] = useState<Opening>({ isOpen: false, count: 0 });
  const close = useCallback(() => setOpening((last) => ({ ...last, isOpen: false })), []);
  // What is typed in an open dialog isn't lost to a shortcut.
  const open = useCallback(
    (next: ShellDialog) =>
      setOpening((last) => (last.isOpen ? last : { dialog: next, isOpen: true, count: last.count + 1 })),
    [],
  );
  const share = useCallback((space: Space) => open({ space, section: "people" }), [open]);
  const bot = useBotIdentity();
  const hasSpaces = useHasSpaces();
  const panel = useHomePanelSearch();
  const navigate = useNavigate();
  const change = { open: isOpen, onOpenChange: (next: boolean) => !next && close() };
  return (
    <ShellDialogContext value={open}>
      <ShareSpaceContext value={share}>{children}</ShareSpaceContext>
      {dialog === "about" && bot.workspace && <BotCard key={count} workspace={bot.workspace} {...change} />}
      {isSignedIn && dialog === "shortcuts" && <ShortcutsDialog key={count} {...change} />}
      {isSignedIn && dialog === "search" && (
        <SearchPalette
          key={count}
          workspaceId={workspaceId}
          onNewSpace={hasSpaces ? () => open("new-space") : undefined}
          {...change}
        />
      )}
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
    </ShellDialogContext>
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
