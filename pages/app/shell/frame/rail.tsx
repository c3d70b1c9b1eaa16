import { Link, type LinkProps } from "@tanstack/react-router";
import type { ReactNode, Ref } from "react";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";

interface RailProps {
  /** The sidebar has taken its place in wide windows. */
  readonly isDocked: boolean;
  readonly children: ReactNode;
}

/** The sections as icons: a bar at the foot of narrow windows, a column beside pages that have no sidebar. */
export function Rail({ isDocked, children }: RailProps) {
  return (
    <nav
      aria-label="Sections"
      className={cn(
        "flex shrink-0 items-center gap-1 border-line-subtle bg-sidebar",
        "w-20 flex-col border-e px-2 pt-12 pb-3",
        "drawer:h-[calc(52px+var(--safe-area-bottom))] drawer:w-full drawer:flex-row drawer:border-e-0 drawer:border-t",
        "drawer:px-3 drawer:pt-0 drawer:pb-(--safe-area-bottom)",
        isDocked && "wide:hidden",
      )}
    >
      {children}
    </nav>
  );
}

type RailLinkProps = Pick<LinkProps, "to" | "search" | "preload"> & {
  readonly ref?: Ref<HTMLAnchorElement>;
  readonly label: string;
  readonly isCurrent: boolean;
  readonly children: ReactNode;
};

export function RailLink({ ref, label, isCurrent, children, ...link }: RailLinkProps) {
  return (
    <Tooltip label={label} side="top">
      <Link
        ref={ref}
        {...link}
        aria-label={label}
        aria-current={isCurrent ? "page" : undefined}
        activeOptions={{ exact: true, explicitUndefined: true }}
        className={cn(
          buttonVariants({ variant: "ghost", size: "md", iconOnly: true }),
          "aria-[current=page]:film-state-selected aria-[current=page]:text-fg [--icon:20px]",
        )}
      >
        {children}
      </Link>
    </Tooltip>
  );
}
