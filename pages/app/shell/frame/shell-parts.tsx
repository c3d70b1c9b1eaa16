import type { ReactNode, Ref } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { ToastAnchor } from "~/pages/ui/toast.tsx";

interface ShellRootProps {
  readonly ref?: Ref<HTMLDivElement>;
  readonly isCompact?: boolean;
  readonly children: ReactNode;
}

/** The whole window: sidebar and page side by side, and the bar below the page where it is narrow. */
export function ShellRoot({ ref, isCompact = false, children }: ShellRootProps) {
  return (
    <div
      ref={ref}
      className={cn(
        "relative isolate flex h-dvh overflow-hidden bg-canvas drawer:flex-col-reverse",
        "[--sidebar-compact:76px] in-data-desktop:[--sidebar-compact:max(76px,env(titlebar-area-x,80px))]",
        isCompact
          ? "[--sidebar-default:var(--sidebar-compact)]"
          : "[--sidebar-default:248px] max-[981px]:[--sidebar-default:224px]",
      )}
    >
      {children}
    </div>
  );
}

interface DockedSidebarProps {
  readonly ref?: Ref<HTMLElement>;
  readonly label: string;
  readonly isAnimated?: boolean;
  readonly children: ReactNode;
}

export function DockedSidebar({ ref, label, isAnimated = false, children }: DockedSidebarProps) {
  return (
    <aside
      ref={ref}
      aria-label={label}
      className={cn(
        "flex w-(--sidebar-width,var(--sidebar-default)) min-w-(--sidebar-compact) shrink-0 flex-col",
        "overflow-hidden border-e border-line-subtle bg-sidebar drawer:hidden",
        isAnimated && "transition-[width] duration-base in-data-resizing:transition-none",
      )}
    >
      {children}
    </aside>
  );
}

interface PageColumnProps {
  /** Strips above the page, and what lies on the column's edge. */
  readonly top: ReactNode;
  readonly isSettings?: boolean;
  readonly children: ReactNode;
}

/** The page, which scrolls by itself or holds what scrolls. */
export function PageColumn({ top, isSettings = false, children }: PageColumnProps) {
  return (
    <div className="relative flex min-h-0 min-w-0 flex-1 flex-col drawer:in-data-desktop:pt-11">
      {top}
      <div
        data-settings-page={isSettings || undefined}
        data-scroll-restoration-id="page"
        data-framed=""
        // Short and long pages of the settings keep their column in one place.
        className={cn("relative min-h-0 flex-1 overflow-y-auto", isSettings && "[scrollbar-gutter:stable]")}
      >
        {children}
      </div>
      <ToastAnchor at="page" />
    </div>
  );
}
