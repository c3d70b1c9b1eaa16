import type { CSSProperties } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { usePanelWidth } from "../resize/panel-width.ts";

/** Where the panel stands: beside the chat, or over it. */
export function usePanelPlace(isWide: boolean) {
  const { width, keep } = usePanelWidth("files");
  return {
    keepWidth: keep,
    place: {
      style: { "--panel-width": width ? `${width}px` : undefined } as CSSProperties,
      className: cn(
        "bg-panel",
        isWide
          ? "absolute inset-0 z-10"
          : "relative w-(--panel-width,50%) max-w-[calc(100%-420px)] min-w-80 shrink-0 border-s border-line-subtle",
      ),
    },
  };
}

/** Holds the place of a panel that is open and still loads, so that the chat is drawn where it stays. */
export function PanelPlace({ isWide }: { readonly isWide: boolean }) {
  return <div aria-hidden {...usePanelPlace(isWide).place} />;
}
