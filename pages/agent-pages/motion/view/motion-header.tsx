import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { AddToChatButton } from "~/pages/viewers/add-to-chat-button.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { EditIcon, InfoIcon, SelectIcon } from "~/pages/ui/icons.tsx";
import { ExportButton } from "./export/export-button.tsx";
import { useVideoDownload } from "./export/use-video-download.ts";
import type { MotionPiece } from "./use-motion-piece.ts";
import { VersionsMenu } from "./versions-menu.tsx";

interface MotionHeaderProps {
  readonly piece: MotionPiece;
  readonly hasDetails: boolean;
  readonly onDetails: (isShown: boolean) => void;
  /** `byKey` for somebody who has no pointer to draw with. */
  readonly onBox: (byKey: boolean) => void;
}

export function MotionHeader({ piece, hasDetails, onDetails, onBox }: MotionHeaderProps) {
  const { title, versions, video, author, editing, frames, shownVideo, notes, sessions } = piece;
  const { isEditing, isDrawing } = editing;
  const download = useVideoDownload(notes);
  return (
    <PanelBar title={title}>
      <VersionsMenu
        versions={versions.versions}
        videos={video.videos}
        shown={shownVideo ?? versions.shown}
        author={author}
        disabled={isEditing}
        onVersion={piece.showVersion}
        onVideo={piece.showVideo}
        onDownload={(path) => download.mutate(path)}
      />
      {isEditing ? (
        <>
          <IconButton
            label="Draw a box"
            shortcut="motion.box"
            aria-pressed={isDrawing}
            disabled={versions.chosen !== undefined || !frames.isReady}
            onClick={({ detail }) => onBox(detail === 0)}
          >
            <SelectIcon />
          </IconButton>
          <Button size="xs" onClick={editing.end}>
            Done
          </Button>
        </>
      ) : (
        <>
          <IconButton
            label={hasDetails ? "Hide info" : "Show info"}
            aria-pressed={hasDetails}
            onClick={() => onDetails(!hasDetails)}
          >
            <InfoIcon />
          </IconButton>
          {shownVideo && (
            <AddToChatButton
              repositoryId={notes.source?.repository.repoId ?? ""}
              path={normalizeWorkspacePath(shownVideo.path)}
              disabled={!notes.source}
            />
          )}
          <ExportButton
            video={video}
            number={versions.lastTold?.number}
            needsInstall={sessions.needsInstall}
            disabled={!frames.ready || !versions.lastTold}
          />
          <Button
            variant="secondary"
            size="xs"
            disabled={!frames.ready || shownVideo !== undefined}
            onClick={piece.edit}
          >
            <EditIcon />
            Edit
          </Button>
        </>
      )}
    </PanelBar>
  );
}
