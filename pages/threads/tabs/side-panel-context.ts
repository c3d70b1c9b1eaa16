import { createContext } from "react";
import type { PanelChange } from "./side-panel.ts";

interface SidePanelControls {
  readonly isOpen: boolean;
  /** Nobody sees the chat behind it. */
  readonly isCovering: boolean;
  /** With `hasKeys`, what it shows gets the focus. */
  readonly toggle: (hasKeys: boolean) => void;
  /** Lets the person answer what the agent asks. */
  readonly uncover: () => void;
  /** `from` is what was pressed, and gets the focus back. */
  readonly open: (change: PanelChange, from?: Element | null) => void;
}

const nothing = (): void => undefined;

/** The panel beside a chat, for what stands in that chat. */
export const SidePanelContext = createContext<SidePanelControls>({
  isOpen: false,
  isCovering: false,
  toggle: nothing,
  uncover: nothing,
  open: nothing,
});
