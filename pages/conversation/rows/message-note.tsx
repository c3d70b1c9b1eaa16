import { cn } from "~/pages/ui/class-names.ts";

interface MessageNoteProps {
  readonly text: string;
  /** It tells of a failure. */
  readonly alert: boolean;
}

/** What became of a message, under it. */
export function MessageNote({ text, alert }: MessageNoteProps) {
  return (
    <p role={alert ? "alert" : undefined} className={cn("text-meta", alert && "text-danger-fg")}>
      {text}
    </p>
  );
}
