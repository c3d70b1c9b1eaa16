import type { ReactNode } from "react";

/** The frame of the web portal. */
export function PortalShell({ children }: { readonly children: ReactNode }) {
  return <main className="min-h-dvh">{children}</main>;
}
