import { Button } from "~/pages/ui/button.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { MotionVersion } from "../data/versions.ts";
import { AskExportRow, ExportingRow, FailedExportRow, VideoRow } from "./export/export-rows.tsx";
import { RendererInstall } from "./export/renderer-install.tsx";
import type { Export, FinishedRender } from "./export/use-export.ts";
import { authorText, sinceText } from "./moment-texts.ts";
import type { ViewChange } from "./piece-view.ts";
import { StatusRow } from "./status-row.tsx";
import type { PieceFrames } from "./use-piece-frames.ts";
import type { PieceNotes } from "./use-piece-notes.ts";
import type { PieceSessions } from "./use-piece-sessions.ts";
import type { ShownView } from "./use-piece-view.ts";

interface MotionStatusProps {
  readonly view: ShownView;
  readonly video: Export;
  readonly notes: PieceNotes;
  readonly sessions: PieceSessions;
  readonly frames: PieceFrames;
  readonly onEdit: () => void;
  /** Shows something else, which begins standing still. */
  readonly onShow: (change: ViewChange) => void;
}

/** The most important thing to say about a piece right now, if there is any. */
export function MotionStatus(props: MotionStatusProps) {
  const { view, video, notes, frames, onEdit, onShow } = props;
  const { older, lastTold, shownVideo, isWatching, change } = view;
  const newestVideo = video.videos.at(-1);
  const videoRow = (render: FinishedRender) => (
    <VideoRow
      render={render}
      author={notes.author}
      isShown={render === shownVideo}
      onShow={(isShown) => onShow({ type: "video", video: isShown ? render.at : undefined })}
      onDownload={() => video.download(render)}
    />
  );
  if (older && !shownVideo && !isWatching) return <OlderVersionRow {...props} version={older} />;
  if (video.isAsking && lastTold)
    return <AskExportRow video={video} version={lastTold} piece={frames.ready} />;
  if (video.install) return <RendererInstall {...video.install} />;
  if (video.isBusy)
    return (
      <ExportingRow
        video={video}
        number={video.queued?.v ?? lastTold?.number}
        onWatch={isWatching || shownVideo ? undefined : () => change({ type: "watch" })}
      />
    );
  if (notes.applying.length > 0)
    return (
      <StatusRow
        busy
        title={`Zumo is applying ${countOf(notes.applying.length, "note")}`}
        detail="The panel shows the change when it lands"
      >
        <Button variant="secondary" size="sm" onClick={onEdit}>
          Open notes
        </Button>
      </StatusRow>
    );
  if (notes.pending.length > 0 && !shownVideo)
    return (
      <StatusRow title={`${countOf(notes.pending.length, "note")} not applied yet`}>
        <Button variant="secondary" size="sm" onClick={onEdit}>
          Review
        </Button>
      </StatusRow>
    );
  if (video.last?.state === "failed") return <FailedExportRow video={video} versions={view.versions} />;
  if (shownVideo) return videoRow(shownVideo);
  return newestVideo && video.last === newestVideo ? videoRow(newestVideo) : null;
}

interface OlderVersionRowProps extends MotionStatusProps {
  readonly version: MotionVersion;
}

function OlderVersionRow({ view, version, notes, sessions, frames, onShow }: OlderVersionRowProps) {
  const { newest, restore } = view;
  const { number, by, at } = version;
  const made = [authorText(by, notes.author), sinceText(at)].filter(Boolean).join(", ");
  return (
    <StatusRow title={`Viewing v${number}`} detail={`${made} · the newest is v${newest?.number}`}>
      <Button variant="ghost" size="sm" onClick={() => onShow({ type: "pick", version: undefined })}>
        {`Back to v${newest?.number}`}
      </Button>
      {/* What can’t be shown can’t be brought back either. */}
      {!frames.loading?.missing && (
        <Tooltip label={sessions.isBusy ? "Working on this" : `Make v${number} the newest`}>
          <Button
            variant="secondary"
            size="sm"
            focusableWhenDisabled
            pending={restore.isPending}
            disabled={notes.apply.isPending || sessions.isBusy || !sessions.isLoaded}
            onClick={() => restore.mutate(version)}
          >
            Restore
          </Button>
        </Tooltip>
      )}
    </StatusRow>
  );
}
