import type { ReactNode } from "react";

/** A short page read from top to bottom, in one narrow column. */
export function NarrowPage({ children }: { readonly children: ReactNode }) {
  return (
    <main className="mx-auto flex min-h-dvh w-full max-w-120 flex-col items-start justify-center px-4 pb-28">
      {children}
    </main>
  );
}
