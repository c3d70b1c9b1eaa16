import type { ReactNode } from "react";

/** The frame of the signed-in app. */
export function WorkShell({ children }: { readonly children: ReactNode }) {
  return <main className="min-h-dvh">{children}</main>;
}
