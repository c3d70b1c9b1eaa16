/*
 * Draws the box that stands where a result would be, in one of three forms. Sound without a text
 * gets the media loader with the result's name, any result with a text gets that text in a frame,
 * and the rest get a shimmering skeleton in the same frame. So the text decides between message
 * and skeleton, and the kind between a row and a centred box.
 */
import { kindIcons, type ResultKind } from "~/pages/threads/work/result-kind.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { iconSize } from "~/pages/ui/icons.tsx";
import { Skeleton } from "~/pages/ui/skeleton.tsx";
import { MediaLoading } from "~/pages/viewers/players/media-loading.tsx";
import type { resultPlaceholderText } from "./result-texts.ts";

interface ResultPlaceholderProps {
  readonly name: string;
  readonly kind: ResultKind;
  /** Nothing for a result that is only on its way. */
  readonly text: ReturnType<typeof resultPlaceholderText>;
  /** Width over height, where it is known. */
  readonly aspect: number | undefined;
}

/** Stands for a result that can't be shown, or not yet. */
export function ResultPlaceholder({ name, kind, text, aspect = 4 / 3 }: ResultPlaceholderProps) {
  const Icon = kindIcons[kind];
  // Only a busy text spins; gone, failed and no text at all show the icon of the kind.
  const mark = text?.state === "busy" ? <Spinner /> : <Icon aria-hidden size={iconSize.lg} />;
  const isSound = kind === "audio";
  // Returns before the frame is built, so from here on a sound has a text and the skeleton is left
  // to the other kinds.
  if (isSound && !text)
    return (
      <div className="w-full max-w-160 p-4">
        <MediaLoading name={name} />
      </div>
    );
  const frame = cn(
    "text-fg-tertiary",
    isSound
      ? "flex w-full max-w-160 items-center gap-3 rounded-2xl bg-card p-4 shadow-ui-card"
      : "grid max-h-full w-full max-w-160 place-content-center justify-items-center gap-3 rounded-lg bg-fill p-6 text-center",
  );
  // A sound's row takes its height from its content. For the others an unknown aspect has become 4
  // / 3 through the default.
  const style = isSound ? undefined : { aspectRatio: aspect };
  return (
    <div className="grid size-full place-items-center p-4">
      {text ? (
        <div role={text.state === "busy" ? "status" : "alert"} style={style} className={frame}>
          {mark}
          <div>
            <p className={cn("text-row-title", text.state === "failed" ? "text-danger-fg" : "text-fg")}>
              {text.heading}
            </p>
            <p className="text-meta wrap-anywhere">{text.reason}</p>
          </div>
          {text.retry && (
            <Button variant="secondary" size="sm" onClick={text.retry}>
              Try again
            </Button>
          )}
        </div>
      ) : (
        <Skeleton label={`Loading ${name}`} className="grid size-full place-items-center">
          <div style={style} className={cn(frame, "shimmer")}>
            {mark}
          </div>
        </Skeleton>
      )}
    </div>
  );
}
