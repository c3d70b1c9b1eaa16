import { Button } from "~/pages/ui/button.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { AskExportRow, ExportingRow, FailedExportRow, VideoRow } from "./export/export-rows.tsx";
import { RendererInstall } from "./export/renderer-install.tsx";
import { useVideoDownload } from "./export/use-video-download.ts";
import { authorText, sinceText } from "./moment-texts.ts";
import { StatusRow } from "./status-row.tsx";
import type { MotionPiece } from "./use-motion-piece.ts";

/** The most important thing to say about a piece right now, if there is any. */
export function MotionStatus({ piece }: { readonly piece: MotionPiece }) {
  const { versions, video, shownNotes, shownVideo, author, notes, sessions, frames, workspaceId } = piece;
  const { chosen, lastTold } = versions;
  const download = useVideoDownload(notes);
  const newestVideo = video.videos.at(-1);
  const videoRow = (render: NonNullable<typeof newestVideo>) => (
    <VideoRow
      render={render}
      author={author}
      isShown={render === shownVideo}
      onShow={(isShown) => piece.showVideo(isShown ? render : undefined)}
      onDownload={() => download.mutate(render.path)}
    />
  );
  if (chosen && !shownVideo && !piece.isWatching) return <OlderVersionRow piece={piece} />;
  if (video.isAsking && lastTold)
    return (
      <AskExportRow video={video} version={lastTold} piece={frames.ready} computer={sessions.computer} />
    );
  if (video.install) return <RendererInstall workspaceId={workspaceId} {...video.install} />;
  if (video.isBusy)
    return (
      <ExportingRow
        video={video}
        number={video.queued?.v ?? lastTold?.number}
        computer={sessions.computer}
        onWatch={piece.isWatching || shownVideo ? undefined : piece.watchRender}
      />
    );
  if (shownNotes.applying.length > 0)
    return (
      <StatusRow
        busy
        title={`Zumo is applying ${countOf(shownNotes.applying.length, "note")}`}
        detail="The panel shows the change when it lands"
      >
        <Button variant="secondary" size="sm" onClick={piece.edit}>
          Open notes
        </Button>
      </StatusRow>
    );
  if (shownNotes.pending.length > 0 && !shownVideo)
    return (
      <StatusRow title={`${countOf(shownNotes.pending.length, "note")} not applied yet`}>
        <Button variant="secondary" size="sm" onClick={piece.edit}>
          Review
        </Button>
      </StatusRow>
    );
  if (video.last?.state === "failed") return <FailedExportRow video={video} versions={versions.versions} />;
  if (shownVideo) return videoRow(shownVideo);
  return newestVideo && video.last === newestVideo ? videoRow(newestVideo) : null;
}

function OlderVersionRow({ piece }: { readonly piece: MotionPiece }) {
  const { versions, author, sessions, applying, restore } = piece;
  const { number, by, at } = versions.chosen!;
  const made = [authorText(by, author), sinceText(at)].filter(Boolean).join(", ");
  return (
    <StatusRow title={`Viewing v${number}`} detail={`${made} · the newest is v${versions.newest?.number}`}>
      <Button variant="ghost" size="sm" onClick={() => piece.showVersion(undefined)}>
        {`Back to v${versions.newest?.number}`}
      </Button>
      <Tooltip label={sessions.isBusy ? "Working on this" : `Make v${number} the newest`}>
        <Button
          variant="secondary"
          size="sm"
          focusableWhenDisabled
          pending={restore.isPending}
          disabled={applying.apply.isPending || sessions.isBusy || !sessions.isLoaded}
          onClick={() => restore.mutate(versions.chosen!)}
        >
          Restore
        </Button>
      </Tooltip>
    </StatusRow>
  );
}
