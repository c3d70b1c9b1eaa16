import { use } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { piecePageOfRender, renderVersionOf } from "~/pages/base/piece-paths.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { InfoRow } from "~/pages/repositories/kinds/info-list.tsx";
import { useChatPages } from "~/pages/threads/chat-pages.ts";
import { isSamePage, versionsOfPage } from "~/pages/threads/log/page-versions.ts";
import { presentedTitle } from "~/pages/threads/tabs/page-title.ts";
import { AgentPagePanelContext } from "~/pages/threads/tabs/panel-context.ts";
import { Button } from "~/pages/ui/button.tsx";
import { setMotionPieceVersion } from "./data/piece-version.ts";
import { useMotionNotes } from "./data/use-motion-notes.ts";
import { motionVersions, versionAt } from "./data/versions.ts";

interface RenderedFromRowProps {
  readonly workspaceId: string;
  /** The chat or task that made the file. */
  readonly sessionId: string;
  readonly path: string;
  /** In ms; 0 for a file that wasn't published. */
  readonly publishedAt: number;
}

/** Leads from an exported video to the piece that it shows; nothing for other files. */
export function RenderedFromRow({ path, ...rest }: RenderedFromRowProps) {
  const piece = piecePageOfRender(normalizeWorkspacePath(path));
  return piece ? <PieceRow path={path} piece={piece} {...rest} /> : null;
}

interface PieceRowProps extends RenderedFromRowProps {
  readonly piece: string;
}

function PieceRow({ workspaceId, sessionId, piece, ...video }: PieceRowProps) {
  const presented = versionsOfPage(piece, useChatPages(workspaceId, sessionId));
  return presented.length > 0 ? (
    <InfoRow
      label="Rendered from"
      value={<PieceLink workspaceId={workspaceId} piece={piece} presented={presented} {...video} />}
    />
  ) : null;
}

interface PieceLinkProps extends Omit<PieceRowProps, "sessionId"> {
  readonly presented: readonly PresentedUi[];
}

function PieceLink({ workspaceId, path, publishedAt, piece, presented }: PieceLinkProps) {
  const panel = use(AgentPagePanelContext);
  const { path: shownPath, sessionId, revisionId: newest } = presented.at(-1)!;
  const title = presentedTitle(presented) || "Motion";
  const { document } = useMotionNotes(workspaceId, piece, newest);
  const rendered = document.renders.findLast(
    (one) => one.state === "done" && one.path && isSamePage(one.path, path),
  )?.v;
  const versions = motionVersions(document, presented);
  const number = renderVersionOf(path) ?? rendered ?? versionAt(versions, publishedAt)?.number;
  const version = versions.find((one) => one.number === number);
  const open = (): void => {
    // A restored version has the revision of its original, so that only its number tells them apart.
    if (number) setMotionPieceVersion(workspaceId, piece, number);
    const revisionId = version && version !== versions.at(-1) ? version.revision : "";
    panel?.open({ sessionId, path: shownPath, revisionId });
  };
  const name = number ? `${title} v${number}` : title;
  return panel ? (
    <Button variant="link" size="body" onClick={open}>
      {name}
    </Button>
  ) : (
    name
  );
}
