import { motionPieceFolder } from "~/pages/base/piece-paths.ts";
import { useChatPages } from "~/pages/threads/chat-pages.ts";
import { knownRepository, RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { versionsOfPage } from "~/pages/threads/log/page-versions.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import { agentPageTitle, presentedTitle } from "~/pages/threads/tabs/page-title.ts";
import type { ShownPage } from "~/pages/threads/tabs/panel-context.ts";
import { useThread } from "~/pages/threads/thread.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { Skeleton, SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { loadMotionView } from "./load-motion-view.ts";

const MotionView = loadedLater(() =>
  loadMotionView().then(
    ({ MotionView: view }) => view,
    () => UnloadedMotion,
  ),
);

function UnloadedMotion() {
  return (
    <p role="alert" className="grid h-full place-items-center p-(--gutter-panel) text-sm text-fg-secondary">
      This motion couldn’t be shown. Reload to try again.
    </p>
  );
}

interface MotionPaneProps {
  readonly workspaceId: string;
  readonly page: ShownPage;
  readonly onChoose: (revisionId: string) => void;
  /** It covers the chat. */
  readonly expanded: boolean;
  /** Absent where it covers the chat in any case. */
  readonly onExpand: ((isExpanded: boolean) => void) | undefined;
  readonly onClose: () => void;
}

/** A motion piece beside the chat, once there is something of it to see. */
export function MotionPane({ workspaceId, page, onChoose, ...panel }: MotionPaneProps) {
  const { sessionId, path, revisionId } = page;
  const { view, loaded } = useThread(workspaceId, sessionId, true);
  const presented = versionsOfPage(path, useChatPages(workspaceId, sessionId));
  if (loaded && presented.length === 0 && !isTurnBusy(view?.session?.turn))
    return <p className="p-(--gutter-panel) text-sm text-fg-secondary">Nothing to show yet.</p>;
  const title = presentedTitle(presented) || agentPageTitle(motionPieceFolder(path));
  const placeholder = <ComingPiece title={title} />;
  if (presented.length === 0) return placeholder;
  return (
    <RepositoryScope repository={knownRepository(presented.at(-1)!.repositoryId)}>
      <MotionView
        workspaceId={workspaceId}
        path={path}
        title={title}
        presented={presented}
        openAt={revisionId}
        onShow={onChoose}
        {...panel}
        meanwhile={placeholder}
      />
    </RepositoryScope>
  );
}

/** Everything is where it will be once the piece can be watched. */
function ComingPiece({ title }: { readonly title: string }) {
  return (
    <div className="flex h-full flex-col">
      <PanelBar title={title}>{null}</PanelBar>
      <Skeleton
        label="The piece appears here as soon as it can be watched"
        // Below it, the player has its controls.
        className="@container-size mb-16 grid flex-1 place-items-center bg-stage"
      >
        <SkeletonShape
          shape="block"
          className="aspect-video w-[min(100cqw-24px,(100cqh-24px)*16/9)] rounded-lg"
        />
      </Skeleton>
    </div>
  );
}
