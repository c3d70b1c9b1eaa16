import type { ReactNode } from "react";

interface SpokenProps {
  readonly label: string | undefined;
  readonly children: ReactNode;
}

/** Puts a sign that something goes on into words for those who can't see it, where it has any. */
export function Spoken({ label, children }: SpokenProps) {
  if (label === undefined) return children;
  return (
    <output className="inline-flex">
      {children}
      <span className="sr-only">{label}</span>
    </output>
  );
}
