import { type ReactNode, useEffect, useMemo, useState } from "react";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { MotionPane } from "~/pages/agent-pages/motion/motion-pane.tsx";
import { AgentPagePane } from "~/pages/agent-pages/panel/agent-page-pane.tsx";
import { focusPageCard } from "~/pages/agent-pages/panel/page-place.ts";
import type { AgentPagePanel } from "../live/tabs/panel-context.ts";
import { RepositoryScope } from "../live/data/repository-scope.tsx";
import { pageTabKey, parsePageTabKey } from "../live/tabs/home-search.ts";

interface AgentPageTab {
  readonly workspaceId: string;
  readonly chatId: string;
  /** The key of the tab on screen; empty while the panel is closed. */
  readonly active: string;
  /** The chat's, when it isn't the person's own. */
  readonly repositoryId: string | undefined;
  readonly openTab: (key: string) => void;
  readonly openFile: (path: string) => void;
}

/** The page in the active tab, and the way to open others. */
export function useAgentPageTab({
  workspaceId,
  chatId,
  active,
  repositoryId,
  openTab,
  openFile,
}: AgentPageTab): {
  readonly panel: AgentPagePanel;
  readonly pane: ReactNode;
} {
  // The address tells which page is open, and leaves out which of its versions: a reload shows the newest.
  const [chosen, setChosen] = useState({ key: "", revisionId: "" });
  const revisionId = chosen.key === active ? chosen.revisionId : "";
  const shown = useMemo(() => {
    const place = parsePageTabKey(active);
    return place && { ...place, revisionId };
  }, [active, revisionId]);
  const panel = useMemo(
    (): AgentPagePanel => ({
      shown,
      open: (page) => {
        const key = pageTabKey(page.sessionId, page.path);
        setChosen({ key, revisionId: page.revisionId });
        openTab(key);
      },
      openFile,
    }),
    [shown, openTab, openFile],
  );
  useReturnToCard(shown?.path);
  const pane = shown && {
    workspaceId,
    page: shown,
    onChoose: (revision: string) => setChosen({ key: active, revisionId: revision }),
  };
  return {
    panel,
    pane: pane && (
      <RepositoryScope repositoryId={repositoryId ?? ""}>
        {isMotionPiecePath(pane.page.path) ? (
          <MotionPane key={active} {...pane} />
        ) : (
          <AgentPagePane key={active} chatId={chatId} {...pane} />
        )}
      </RepositoryScope>
    ),
  };
}

/** Whoever closes a page goes on at its card in the chat. */
function useReturnToCard(path: string | undefined): void {
  useEffect(() => {
    if (path === undefined) return undefined;
    return () => {
      requestAnimationFrame(() => {
        if (document.activeElement === document.body) focusPageCard(path);
      });
    };
  }, [path]);
}
