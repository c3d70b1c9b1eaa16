import type { ReactNode } from "react";

/** Says over a file how notes are made on it, or why there can't be more. */
export function NotesHint({ children }: { readonly children: ReactNode }) {
  return (
    <output className="pointer-events-none absolute inset-x-4 bottom-4 z-2 mx-auto flex min-h-8 w-fit animate-fade items-center rounded-2xl bg-tooltip px-3.5 py-1.5 text-center text-sm text-white shadow-ui-on-media">
      {children}
    </output>
  );
}
