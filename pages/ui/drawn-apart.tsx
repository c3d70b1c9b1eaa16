import { CatchBoundary } from "@tanstack/react-router";
import type { ReactNode } from "react";

interface DrawnApartProps {
  /** What is drawn. Something else gets a try of its own. */
  readonly item: string;
  /** The simpler form, for when drawing it fails. */
  readonly instead: ReactNode;
  readonly children: ReactNode;
}

/** Content that others made, in a room of its own: when it can't be drawn, all around it stays as it is. */
export function DrawnApart({ item, instead, children }: DrawnApartProps) {
  return (
    <CatchBoundary getResetKey={() => item} errorComponent={() => instead}>
      {children}
    </CatchBoundary>
  );
}
