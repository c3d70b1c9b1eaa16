import { type RefObject, useLayoutEffect } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { localKeys } from "~/pages/base/storage-keys.ts";
import { usePanelWidth } from "~/pages/files/resize/panel-width.ts";
import { isResizing, type ResizeLimits } from "~/pages/files/resize/resize-handle.tsx";
import { usePersistedFlag } from "~/pages/ui/hooks.ts";
import { useMountedFlag } from "~/pages/ui/mounted-flag.ts";

const minPx = 200;
const maxPx = 320;
const collapsePx = 150;
const defaultPx = 248;

const widthProperty = "--sidebar-width";
const revealProperty = "--sidebar-reveal";

interface SidebarWidth {
  readonly isCompact: boolean;
  /** Off for the first frame, so that the sidebar starts where it was left. */
  readonly isAnimated: boolean;
  /** What the resize handle asks for and tells. */
  readonly handle: {
    readonly width: () => number;
    readonly limits: () => ResizeLimits;
    readonly apply: (width: number) => void;
    readonly onCommit: (width: number | undefined) => void;
    readonly onCollapse: () => void;
  };
}

/**
 * How wide the sidebar is. The width lies on the shell's own element, so that a drag moves the layout without
 * drawing the app anew at every pixel.
 */
export function useSidebarWidth(
  shell: RefObject<HTMLElement | null>,
  sidebar: RefObject<HTMLElement | null>,
  isSettings: boolean,
): SidebarWidth {
  const [isCompactChosen, setCompact] = usePersistedFlag(localKeys.sidebarCompact);
  const { width, keep } = usePanelWidth("sidebar");
  const isAnimated = useMountedFlag();
  const isCompact = isCompactChosen && !isSettings;

  const draw = (next: number | undefined) => {
    const style = shell.current?.style;
    style?.removeProperty(revealProperty);
    if (next === undefined) style?.removeProperty(widthProperty);
    else style?.setProperty(widthProperty, `${next}px`);
  };
  useLayoutEffect(() => {
    if (isResizing()) return;
    draw(isCompact || width === undefined ? undefined : clamp(width, minPx, maxPx));
  });

  return {
    isCompact,
    isAnimated,
    handle: {
      // The chosen width at once, where the sidebar itself is still on the way to it.
      width: () =>
        (isCompact && compactWidth(sidebar.current)) ||
        Number.parseFloat(shell.current?.style.getPropertyValue(widthProperty) ?? "") ||
        sidebar.current?.getBoundingClientRect().width ||
        defaultPx,
      limits: () => ({ min: minPx, max: maxPx, collapse: collapsePx, floor: compactWidth(sidebar.current) }),
      apply(next) {
        draw(next);
        const reveal = clamp((next - collapsePx) / (minPx - collapsePx), 0, 1);
        shell.current?.style.setProperty(revealProperty, String(reveal));
        setCompact(next <= collapsePx);
      },
      onCommit(next) {
        keep(next);
        setCompact(false);
        draw(next);
      },
      onCollapse() {
        setCompact(true);
        draw(undefined);
      },
    },
  };
}

/** As wide as the style sheet makes it: room for the window's buttons where there are any. */
function compactWidth(sidebar: HTMLElement | null): number {
  return sidebar ? Number.parseFloat(getComputedStyle(sidebar).minWidth) : 0;
}
