import { type DragEvent, type ReactNode, useState } from "react";
import { cn } from "./class-names.ts";

interface DropZoneProps {
  readonly onDrop: (data: DataTransfer) => void;
  readonly className?: string;
  readonly children: ReactNode;
}

export function DropZone({ onDrop, className, children }: DropZoneProps) {
  const [isOver, setOver] = useState(false);
  const accept = (event: DragEvent) => {
    event.preventDefault();
    setOver(true);
  };
  return (
    <div
      data-over={isOver || undefined}
      onDragEnter={accept}
      onDragOver={accept}
      onDragLeave={(event) => {
        const into = event.relatedTarget;
        if (!(into instanceof Node && event.currentTarget.contains(into))) setOver(false);
      }}
      onDrop={(event) => {
        // Otherwise the window opens the file.
        event.preventDefault();
        setOver(false);
        onDrop(event.dataTransfer);
      }}
      className={cn(
        "flex flex-col items-center justify-center gap-1 rounded-xl border border-dashed border-line-strong px-4 py-8",
        "text-center transition-colors data-over:border-accent data-over:bg-accent-tint",
        className,
      )}
    >
      {children}
    </div>
  );
}
