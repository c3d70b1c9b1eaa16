import { createContext, type ReactNode, use } from "react";
import { createPortal } from "react-dom";

/** Where the head of a tab has room for what its content needs there. */
export const TabControlsContext = createContext<Element | null>(null);

/** Puts controls into the head of the tab around. */
export function TabControls({ children }: { readonly children: ReactNode }) {
  const place = use(TabControlsContext);
  return place && createPortal(children, place);
}
