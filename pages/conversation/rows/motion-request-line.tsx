import { mentionsToPlainText } from "~/pages/base/mentions.ts";
import { useFirstName } from "~/pages/base/people.ts";
import { iconSize, VideoIcon } from "~/pages/ui/icons.tsx";

interface MotionRequestLineProps {
  readonly text: string;
  /** What went wrong with it. */
  readonly note: string | undefined;
  /** Nobody knows which of several people it was. */
  readonly isShared: boolean;
}

/** Tells what was asked for in a motion piece, where people look anyway. */
export function MotionRequestLine({ text, note, isShared }: MotionRequestLineProps) {
  const name = useFirstName();
  const words = mentionsToPlainText(text);
  return (
    <p className="flex items-start gap-1.5 text-meta">
      <VideoIcon size={iconSize.xs} aria-hidden className="mt-0.5 shrink-0" />
      <span className="min-w-0 wrap-anywhere">
        {`${isShared ? "Asked" : `${name} asked`} Zumo to ${words.charAt(0).toLowerCase()}${words.slice(1)}`}
        {note && <span className="text-danger-fg">{` · ${note}`}</span>}
      </span>
    </p>
  );
}
