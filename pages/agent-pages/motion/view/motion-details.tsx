/*
 * Fills the general file panel with what is special about a piece: its version, note, author,
 * length and scenes. The first three follow the view and the last two the loaded piece, so rows
 * appear as their facts become known, and either group can be there without the other.
 */
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { FileDetailsPanel } from "~/pages/files/details/file-details-panel.tsx";
import { InfoRow } from "~/pages/repositories/kinds/info-list.tsx";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { formatDuration } from "~/pages/ui/format.ts";
import { authorText, sinceText } from "./moment-texts.ts";
import type { ReadyPiece } from "./use-piece-frames.ts";
import type { ShownView } from "./use-piece-view.ts";
import { shownLabel } from "./versions-menu.tsx";

interface MotionDetailsProps {
  readonly workspaceId: string;
  readonly path: string;
  readonly view: ShownView;
  readonly ready: ReadyPiece | undefined;
  readonly author: string;
}

export function MotionDetails({ workspaceId, path, view, ready, author }: MotionDetailsProps) {
  // An older version ties the panel to its revision; otherwise no revision is passed at all. A
  // video on show gives the version label, while note, author and time still come from the
  // version.
  const { shown, shownVideo, older } = view;
  return (
    <FileDetailsPanel
      workspaceId={workspaceId}
      repositoryId={useRepositoryId(workspaceId)}
      path={normalizeWorkspacePath(path)}
      {...(older && { revisionId: older.revision })}
      kind="Motion"
      extra={
        <>
          {shown && <InfoRow label="Version" value={shownLabel(shownVideo ?? shown)} />}
          {shown?.note && <InfoRow label="Note" value={shown.note} />}
          {shown && (
            <InfoRow
              label="Made"
              value={[authorText(shown.by, author), sinceText(shown.at)].filter(Boolean).join(" · ")}
            />
          )}
          {ready && <InfoRow label="Length" value={formatDuration(ready.duration)} />}
          {ready && <InfoRow label="Scenes" value={ready.scenes.length} />}
        </>
      }
    />
  );
}
