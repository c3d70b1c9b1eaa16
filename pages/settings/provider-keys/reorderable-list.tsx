import { type DragEvent, type ReactNode, useCallback, useState } from "react";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { dropPosition } from "./key-order.ts";

interface ReorderableListProps {
  readonly label: string;
  readonly admin: boolean;
  readonly ids: readonly string[];
  readonly onMove: (from: number, to: number) => void;
  /**
   * The row at an index. `handle` tells it to show what it is dragged by. As long as it holds the rows, none can be
   * dragged, so that text in it can be marked with the mouse.
   */
  readonly render: (index: number, handle: boolean, hold: () => () => void) => ReactNode;
}

interface DropMark {
  readonly index: number;
  readonly isAfter: boolean;
}

/** Rows that admins drag into another order. */
export function ReorderableList({ label, admin, ids, onMove, render }: ReorderableListProps) {
  const [from, setFrom] = useState<number>();
  const [mark, setMark] = useState<DropMark>();
  const canMove = admin && ids.length > 1;
  const [holds, setHolds] = useState(0);
  const hold = useCallback(() => {
    setHolds((count) => count + 1);
    return () => setHolds((count) => count - 1);
  }, []);
  const stop = () => {
    setFrom(undefined);
    setMark(undefined);
  };
  const markRow = (event: DragEvent<HTMLElement>, index: number) => {
    if (from === undefined) return;
    event.preventDefault();
    const { top, height } = event.currentTarget.getBoundingClientRect();
    setMark({ index, isAfter: event.clientY > top + height / 2 });
  };
  const drop = (event: DragEvent) => {
    if (from === undefined || !mark) return;
    event.preventDefault();
    stop();
    onMove(from, dropPosition(from, mark.index, mark.isAfter));
  };
  return (
    <ul
      aria-label={label}
      className={cn(
        cardVariants({ surface: "flat", padding: "none" }),
        "*:border-b *:border-line-subtle *:last:border-b-0",
      )}
    >
      {ids.map((id, index) => (
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the row's menu moves it by keyboard
        <li
          key={id}
          draggable={canMove && holds === 0}
          onDragStart={(event) => {
            event.dataTransfer.effectAllowed = "move";
            setFrom(index);
          }}
          onDragOver={(event) => markRow(event, index)}
          onDrop={drop}
          onDragEnd={stop}
          className={cn(
            "relative",
            from === index && "opacity-50",
            mark?.index === index &&
              "after:pointer-events-none after:absolute after:inset-x-0 after:h-0.5 after:bg-accent after:content-['']",
            mark?.index === index && (mark.isAfter ? "after:bottom-0" : "after:top-0"),
          )}
        >
          {render(index, canMove, hold)}
        </li>
      ))}
    </ul>
  );
}
