import { useChatPages } from "~/pages/threads/chat-pages.ts";
import { knownRepository, RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { versionsOfPage } from "~/pages/threads/log/page-versions.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import { agentPageTitle, presentedTitle } from "~/pages/threads/tabs/page-title.ts";
import type { ShownPage } from "~/pages/threads/tabs/panel-context.ts";
import { useThread } from "~/pages/threads/thread.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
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
  const placeholder = (
    <Skeleton label="The piece appears here as soon as it can be watched" className="p-(--gutter-panel)">
      <SkeletonShape shape="block" className="aspect-video" />
    </Skeleton>
  );
  if (presented.length === 0) return placeholder;
  return (
    <RepositoryScope repository={knownRepository(presented.at(-1)!.repositoryId)}>
      <MotionView
        workspaceId={workspaceId}
        path={path}
        title={presentedTitle(presented) || agentPageTitle(path)}
        presented={presented}
        openAt={revisionId}
        onShow={onChoose}
        {...panel}
        meanwhile={placeholder}
      />
    </RepositoryScope>
  );
}
