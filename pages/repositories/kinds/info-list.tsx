/*
 * Lays out labelled facts as a description list. Rows belong inside the list, as their terms need
 * it around them; long values wrap while labels keep their width.
 */
import type { ReactNode } from "react";

/** Facts about a file. */
export function InfoList({ children }: { readonly children: ReactNode }) {
  return <dl className="grid gap-2 text-sm">{children}</dl>;
}

interface InfoRowProps {
  readonly label: string;
  readonly value: ReactNode;
}

export function InfoRow({ label, value }: InfoRowProps) {
  return (
    <div className="flex justify-between gap-4">
      <dt className="shrink-0 text-fg-tertiary">{label}</dt>
      <dd className="min-w-0 text-end wrap-anywhere">{value}</dd>
    </div>
  );
}
