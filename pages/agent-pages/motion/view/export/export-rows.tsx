/*
 * Draws the status rows an export goes through: the question before it, its progress, its failure
 * and the finished video. The rows keep no state. They read the Export object or a finished
 * render, and their buttons call back into it, so what is shown next follows from the notes and
 * the running render. Which row appears is up to the caller, and the failure row can only be drawn
 * once some render is on record.
 */
import { isPresentableMessage } from "~/pages/api/errors.ts";
import { Button } from "~/pages/ui/button.tsx";
import { formatDimensions, formatMediaTime } from "~/pages/ui/format.ts";
import { ProgressBar } from "~/pages/ui/progress.tsx";
import type { MotionVersion } from "../../data/versions.ts";
import { authorText, sinceText } from "../moment-texts.ts";
import type { PieceFacts } from "../piece-signals.ts";
import { StatusRow } from "../status-row.tsx";
import { notInstalledReason } from "./abandoned-render.ts";
import type { Export, FinishedRender } from "./use-export.ts";

interface AskExportRowProps {
  readonly video: Export;
  readonly version: MotionVersion;
  readonly piece: PieceFacts | undefined;
}

/** Asks once more before a render, which takes a while. */
export function AskExportRow({ video, version, piece }: AskExportRowProps) {
  const { number } = version;
  const { computer } = video;
  // Facts that aren't known yet come out as undefined or an empty string, and are filtered out
  // below, so no stray separator is left.
  const facts = [
    piece && formatDimensions(piece.width, piece.height),
    piece && formatMediaTime(piece.duration),
    computer && `on ${computer}`,
  ];
  return (
    <StatusRow
      dialog="Export as MP4"
      title={`Export v${number} as MP4`}
      detail={facts.filter(Boolean).join(" · ")}
    >
      <Button variant="ghost" size="sm" onClick={() => video.setAsking(false)}>
        Cancel
      </Button>
      <Button
        size="sm"
        pending={video.isStarting}
        onClick={() => {
          // The question closes in any case. A render may have been queued while it stood open,
          // and then nothing new is started, since that one goes on.
          video.setAsking(false);
          if (!video.queued) video.start(version);
        }}
      >
        {`Export v${number}`}
      </Button>
    </StatusRow>
  );
}

interface ExportingRowProps {
  readonly video: Export;
  readonly number: number | undefined;
  /** Absent while the picture follows the render. */
  readonly onWatch: (() => void) | undefined;
}

export function ExportingRow({ video, number, onWatch }: ExportingRowProps) {
  const { frames, needsPerson, isStarting, computer } = video;
  // Counted frames win over everything else, as they prove that the render runs. After them comes
  // what the person must do, then the preparation before the request goes out, and last the wait
  // for the computer to begin.
  const detail = frames
    ? `${frames.done} of ${frames.total} frames`
    : needsPerson
      ? "Waiting for your OK in the chat"
      : isStarting
        ? "Getting the page ready"
        : `Waiting for ${computer || "the computer"}`;
  // 45 of 180 frames give 25. A total of 0 is divided as 1, so the bar gets 0 instead of NaN.
  const percent = frames && Math.round((frames.done / Math.max(frames.total, 1)) * 100);
  return (
    <StatusRow
      busy
      title={`Exporting v${number}`}
      detail={detail}
      progress={frames && <ProgressBar label="Export progress" value={percent} />}
    >
      {frames && onWatch && (
        <Button variant="secondary" size="sm" onClick={onWatch}>
          Watch it build
        </Button>
      )}
    </StatusRow>
  );
}

interface FailedExportRowProps {
  readonly video: Export;
  readonly versions: readonly MotionVersion[];
}

export function FailedExportRow({ video, versions }: FailedExportRowProps) {
  // Needs at least one render on record, or taking it apart throws. A record without a reason is
  // treated as having an empty one.
  const { v, reason = "" } = video.last!;
  // The version may not be in the list; then the row tells of the failure but offers no button.
  const version = versions.find(({ number }) => number === v);
  // Compared by the exact text that failAbandonedRender stores, so that wording also decides what
  // the button does: start is then called with install set to true.
  const needsInstall = reason === notInstalledReason;
  return (
    <StatusRow
      alert
      title={`v${v} wasn’t exported`}
      detail={isPresentableMessage(reason) ? reason : "Something went wrong making the MP4."}
    >
      {version && (
        <Button
          variant="secondary"
          size="sm"
          pending={video.isStarting}
          onClick={() => video.start(version, needsInstall)}
        >
          {needsInstall ? "Install and export" : "Export again"}
        </Button>
      )}
    </StatusRow>
  );
}

interface VideoRowProps {
  readonly render: FinishedRender;
  readonly author: string;
  readonly isShown: boolean;
  /** Shows the video, or the piece again. */
  readonly onShow: (isShown: boolean) => void;
  readonly onDownload: () => void;
}

export function VideoRow({ render: { v, at, by }, author, isShown, onShow, onDownload }: VideoRowProps) {
  // The person's own name becomes "You", which is put in lower case where it stands inside a
  // sentence.
  const who = authorText(by, author);
  return (
    <StatusRow
      title={isShown ? `Video of v${v}` : `Video of v${v} is ready`}
      detail={
        isShown
          ? `Exported ${sinceText(at)} by ${who === "You" ? "you" : who}`
          : [who, sinceText(at)].filter(Boolean).join(" · ")
      }
    >
      <Button
        // Another button each time: the keys go on in what shows, where Space plays it.
        key={isShown ? "piece" : "video"}
        variant={isShown ? "secondary" : "primary"}
        size="sm"
        onClick={() => onShow(!isShown)}
      >
        {isShown ? "Back to the piece" : "Play"}
      </Button>
      <Button variant="secondary" size="sm" onClick={onDownload}>
        Download
      </Button>
    </StatusRow>
  );
}
