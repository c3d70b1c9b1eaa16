import type { ReactNode } from "react";

/**
 * Rows that lie together, so that a conversation needn't be looked at row by row. Being a component, it keeps React from
 * going through the rows of every section whenever one row changes.
 */
export function RowSection({ children }: { readonly children: ReactNode }) {
  return <div className="work-section">{children}</div>;
}
