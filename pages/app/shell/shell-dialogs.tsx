import { createContext, type ReactNode, useCallback, useContext, useEffect, useState } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useHasSpaces } from "~/pages/base/organization-flags.ts";
import { ShareSpaceContext } from "~/pages/conversation/screens/share-space-context.ts";
import { onOpenLink } from "~/pages/platform/adapter.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { OpenedApart } from "~/pages/ui/opened-apart.tsx";
import type { Opening, ShellDialog } from "./opened-dialog.tsx";
import { SearchPalette } from "./palette/search-palette.tsx";

const OpenedDialog = loadedLater(async () => (await import("./opened-dialog.tsx")).OpenedDialog);

export const ShellDialogContext = createContext<(dialog: ShellDialog) => void>(() => undefined);

/** Opens one of the window's own dialogs, from wherever in it. */
export function useShellDialog(): (dialog: ShellDialog) => void {
  return useContext(ShellDialogContext);
}

interface ShellDialogsProps {
  readonly workspaceId: string;
  readonly isSignedIn: boolean;
  readonly home: () => HTMLElement | null;
  readonly children: ReactNode;
}

/** The one dialog of the window that is open. */
export function ShellDialogs({ children, ...rest }: ShellDialogsProps) {
  const [opening, setOpening] = useState<Opening>({ isOpen: false, count: 0 });
  const close = useCallback(() => setOpening((last) => ({ ...last, isOpen: false })), []);
  // While a dialog is open, no shortcut opens another in its place: what was typed there would be lost.
  const open = useCallback(
    (next: ShellDialog) =>
      setOpening((last) => (last.isOpen ? last : { dialog: next, isOpen: true, count: last.count + 1 })),
    [],
  );
  const share = useCallback((space: Space) => open({ space, section: "people" }), [open]);
  const hasSpaces = useHasSpaces();
  useDialogsSoon();
  // What was pressed on a notification, or elsewhere, would open behind them. They hold nothing that is lost then.
  useEffect(
    () =>
      onOpenLink(() => setOpening((last) => (isPassing(last.dialog) ? { ...last, isOpen: false } : last))),
    [],
  );
  return (
    <ShellDialogContext value={open}>
      <ShareSpaceContext value={share}>{children}</ShareSpaceContext>
      <OpenedApart isOpen={opening.isOpen} close={close}>
        {opening.count > 0 && <OpenedDialog {...rest} {...opening} close={close} />}
        {/* Always at hand: whoever opens it types on at once. */}
        {rest.isSignedIn && opening.dialog === "search" && (
          <SearchPalette
            key={opening.count}
            workspaceId={rest.workspaceId}
            onNewSpace={hasSpaces ? () => open("new-space") : undefined}
            open={opening.isOpen}
            onOpenChange={(next) => !next && close()}
          />
        )}
      </OpenedApart>
    </ShellDialogContext>
  );
}

function isPassing(dialog: ShellDialog | undefined): boolean {
  return dialog === "search" || dialog === "shortcuts" || dialog === "new-space";
}

/** No page waits for the other dialogs. They come with the person's first move, before that can have opened one. */
function useDialogsSoon(): void {
  useEffect(() => {
    const moves = new AbortController();
    const load = () => {
      moves.abort();
      OpenedDialog.preload();
    };
    for (const move of ["keydown", "pointermove", "pointerdown"])
      window.addEventListener(move, load, { capture: true, signal: moves.signal });
    return () => moves.abort();
  }, []);
}
