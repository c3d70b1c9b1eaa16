import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import type { RepositorySource } from "~/pages/files/client/branches.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { AddToChatButton } from "~/pages/viewers/add-to-chat-button.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { EditIcon, InfoIcon, SelectIcon } from "~/pages/ui/icons.tsx";
import { ExportButton } from "./export/export-button.tsx";
import type { Export, FinishedRender } from "./export/use-export.ts";
import { useVideoDownload } from "./export/use-video-download.ts";
import type { PieceFrames } from "./use-piece-frames.ts";
import type { ShownView } from "./use-piece-view.ts";
import { VersionsMenu } from "./versions-menu.tsx";

interface MotionHeaderProps {
  readonly title: string;
  readonly view: ShownView;
  readonly video: Export;
  readonly shownVideo: FinishedRender | undefined;
  readonly frames: PieceFrames;
  readonly source: RepositorySource | undefined;
  readonly author: string;
  readonly needsInstall: boolean;
  readonly hasDetails: boolean;
  readonly onDetails: (isShown: boolean) => void;
  /** `byKey` for somebody who has no pointer to draw with. */
  readonly onBox: (byKey: boolean) => void;
  readonly onEdit: () => void;
  readonly onPause: () => void;
}

export function MotionHeader(props: MotionHeaderProps) {
  const { title, view, video, shownVideo, frames, source, author, needsInstall } = props;
  const { hasDetails, onDetails, onBox, onEdit, onPause } = props;
  const { isEditing, pointing, change } = view;
  const download = useVideoDownload(source);
  return (
    <PanelBar title={title}>
      <VersionsMenu
        versions={view.versions}
        videos={video.videos}
        shown={shownVideo ?? view.shown}
        author={author}
        disabled={isEditing}
        onVersion={({ number }) => {
          onPause();
          change({ type: "pick", version: number });
        }}
        onVideo={({ at }) => {
          onPause();
          change({ type: "video", video: at });
        }}
        onDownload={(path) => download.mutate(path)}
      />
      {isEditing ? (
        <>
          <IconButton
            label="Draw a box"
            shortcut="motion.box"
            aria-pressed={pointing?.kind === "box"}
            disabled={view.older !== undefined || !frames.isReady}
            onClick={({ detail }) => onBox(detail === 0)}
          >
            <SelectIcon />
          </IconButton>
          <Button size="xs" onClick={() => change({ type: "done" })}>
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
              repositoryId={source?.repository.repoId ?? ""}
              path={normalizeWorkspacePath(shownVideo.path)}
              disabled={!source}
            />
          )}
          <ExportButton
            video={video}
            number={view.lastTold?.number}
            needsInstall={needsInstall}
            disabled={!frames.ready || !view.lastTold}
          />
          <Button
            variant="secondary"
            size="xs"
            disabled={!frames.ready || shownVideo !== undefined}
            onClick={onEdit}
          >
            <EditIcon />
            Edit
          </Button>
        </>
      )}
    </PanelBar>
  );
}
