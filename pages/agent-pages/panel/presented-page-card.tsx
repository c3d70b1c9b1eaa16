import { use } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useRepositoryId } from "~/pages/conversation/data/repository-scope.tsx";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { WebIcon } from "~/pages/ui/icons.tsx";
import { PulsingDot } from "~/pages/ui/pulsing-dot.tsx";
import { agentPageTitle } from "../agent-frame/page-title.ts";
import { isUnsent, readUiDraft, uiDraftKey } from "../agent-frame/ui-drafts.ts";
import { isMotionPiecePath } from "../motion/data/piece-paths.ts";
import { MotionPieceCard } from "../motion/motion-piece-card.tsx";
import { isSamePage, pageVersions } from "./page-versions.ts";
import { usePrefetchPage } from "./use-prefetch-page.ts";
import { AgentPagePanelContext } from "./panel-context.ts";

interface PresentedPageCardProps {
  readonly workspaceId: string;
  /** What this card stands for: the versions of one page, the oldest first. */
  readonly presented: readonly PresentedUi[];
  /** Every version that the chat knows of, which gives each its number. */
  readonly every?: readonly PresentedUi[];
}

/** A page that a task made, to be opened beside the chat. */
export function PresentedPageCard({ workspaceId, presented, every = presented }: PresentedPageCardProps) {
  const panel = use(AgentPagePanelContext);
  const repositoryId = useRepositoryId(workspaceId);
  const newest = presented.at(-1);
  const version = pageVersions(presented).at(-1);
  const intent = usePrefetchPage(workspaceId, newest?.path ?? "", version?.revisionId ?? "");
  if (!newest) return null;
  const { path } = newest;
  const title = presented.findLast((one) => one.title)?.title ?? agentPageTitle(path);
  if (!version)
    return (
      <p className="flex items-center gap-2 text-meta">
        <PulsingDot />
        Zumo is saving {title}; it opens once the task stores it.
      </p>
    );

  const all = pageVersions(every);
  const number = all.findIndex(({ revisionId }) => revisionId === version.revisionId) + 1 || all.length;
  // The newest version follows the page as it changes; an older one stays what it was.
  const revisionId = number === all.length ? "" : version.revisionId;
  const shown = panel?.shown;
  const isShown = shown !== undefined && isSamePage(shown.path, path) && shown.revisionId === revisionId;
  const place = {
    title,
    working: newest.revisionId ? undefined : "Updating",
    "aria-current": isShown,
    disabled: !panel,
    onClick: () => panel?.open({ sessionId: version.sessionId, path, revisionId }),
  };
  if (isMotionPiecePath(path))
    return <MotionPieceCard workspaceId={workspaceId} path={path} presented={all} {...place} />;
  const draft = readUiDraft(uiDraftKey(repositoryId, path));
  return (
    <WorkResultReference
      thumb={<WebIcon aria-hidden />}
      facts={["Page", `v${number}`, !isShown && draft !== undefined && isUnsent(draft) && "changes not sent"]}
      {...place}
      {...intent}
    />
  );
}
