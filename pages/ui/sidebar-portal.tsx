import { createContext, type ReactNode, useContext, useEffect, useId } from "react";
import { createPortal } from "react-dom";

export interface SidebarContent {
  readonly id: string;
  readonly label: string;
}

/** The shell's sidebar, as it offers itself to the page. */
interface SidebarSlot {
  /** Where the page's own navigation goes, while there is room for it. */
  readonly target: Element | null;
  readonly setContent: (change: (content: SidebarContent | undefined) => SidebarContent | undefined) => void;
  /** Closes the sidebar where it lies over the page. */
  readonly close: () => void;
}

export const SidebarSlotContext = createContext<SidebarSlot | undefined>(undefined);

interface SidebarPortalProps {
  readonly label: string;
  readonly children: (close: () => void) => ReactNode;
}

/** Puts a page's own navigation into the shell's sidebar. */
export function SidebarPortal({ label, children }: SidebarPortalProps) {
  const slot = useContext(SidebarSlotContext);
  const id = useId();
  const setContent = slot?.setContent;
  useEffect(() => {
    setContent?.(() => ({ id, label }));
    // Removes only its own: the next page may have put its navigation there before this one unmounts.
    return () => setContent?.((content) => (content?.id === id ? undefined : content));
  }, [setContent, id, label]);
  return slot?.target ? createPortal(children(slot.close), slot.target) : null;
}
