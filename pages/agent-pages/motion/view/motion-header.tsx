import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { EditIcon, InfoIcon, SelectIcon } from "~/pages/ui/icons.tsx";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { AddToChatButton } from "~/pages/viewers/add-to-chat-button.tsx";
import { ExportButton } from "./export/export-button.tsx";
import type { Export } from "./export/use-export.ts";
import type { ViewChange } from "./piece-view.ts";
import type { PieceFrames } from "./use-piece-frames.ts";
import type { ShownView } from "./use-piece-view.ts";
import { VersionsMenu } from "./versions-menu.tsx";

interface MotionHeaderProps {
  readonly title: string;
  readonly view: ShownView;
  readonly video: Export;
  readonly frames: PieceFrames;
  readonly source: RepositorySource | undefined;
  readonly author: string;
  readonly hasDetails: boolean;
  readonly onDetails: (isShown: boolean) => void;
  /** `byKey` for somebody who has no pointer to draw with. */
  readonly onBox: (byKey: boolean) => void;
  readonly onEdit: () => void;
  /** Shows something else, which begins standing still. */
  readonly onShow: (change: ViewChange) => void;
}

export function MotionHeader(props: MotionHeaderProps) {
  const { title, view, video, frames, source, author } = props;
  const { hasDetails, onDetails, onBox, onEdit, onShow } = props;
  const { isEditing, pointing, shownVideo, change } = view;
  return (
    <PanelBar title={title}>
      <VersionsMenu
        versions={view.versions}
        videos={video.videos}
        shown={shownVideo ?? view.shown}
        author={author}
        disabled={isEditing}
        onVersion={({ number }) => onShow({ type: "pick", version: number })}
        onVideo={({ at }) => onShow({ type: "video", video: at })}
        onDownload={video.download}
      />
      {isEditing ? (
        <>
          <IconButton
            // Not the button before it by another name, which would keep the focus.
            key="box"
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
