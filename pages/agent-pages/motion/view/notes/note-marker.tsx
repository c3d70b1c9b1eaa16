import type { ComponentProps } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import type { ShownNote } from "../shown-notes.ts";

interface NoteMarkerProps extends Omit<ComponentProps<"span">, "children"> {
  readonly note: ShownNote;
}

const looks: Readonly<Record<ShownNote["status"], string>> = {
  pending: "bg-accent text-white",
  queued: "shimmer bg-accent text-white",
  working: "shimmer bg-accent text-white",
  done: "bg-success text-white",
  failed: "bg-danger text-white",
  removed: "",
};

/** The number by which a note and its mark find each other, in the colour of how it stands. */
export function NoteMarker({ note, className, ...rest }: NoteMarkerProps) {
  const { number, kind, status } = note;
  return (
    <span
      className={cn(
        "grid shrink-0 place-items-center text-xs font-semibold tabular-nums select-none",
        number === undefined ? "m-1.5 size-2" : "size-5",
        kind === "region" ? "rounded-sm" : "rounded-full",
        looks[status],
        className,
      )}
      {...rest}
    >
      {number !== undefined && (kind === "moment" ? "+" : number)}
    </span>
  );
}
