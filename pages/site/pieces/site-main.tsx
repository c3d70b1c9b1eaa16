import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface SiteMainProps {
  readonly className?: string;
  /** Another page is on its way. */
  readonly busy?: boolean;
  readonly children: ReactNode;
}

/** The content of a page that is made of sections. */
export function SiteMain({ className, busy, children }: SiteMainProps) {
  return (
    <main
      id="main-content"
      aria-busy={busy}
      className={cn("mx-auto w-full max-w-7xl grow px-5 pb-24 wrap-break-word md:px-8", className)}
    >
      {children}
    </main>
  );
}
