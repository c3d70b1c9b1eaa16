import { type ReactNode, useMemo, useState } from "react";
import { isMotionPiecePath } from "~/pages/agent-pages/motion/data/piece-paths.ts";
import { MotionPane } from "~/pages/agent-pages/motion/motion-pane.tsx";
import { AgentPagePane } from "~/pages/agent-pages/panel/agent-page-pane.tsx";
import type { AgentPagePanel } from "~/pages/agent-pages/panel/panel-context.ts";
import { RepositoryScope } from "../data/repository-scope.tsx";
import { pageTabKey, parsePageTabKey } from "./home-search.ts";

interface AgentPageTab {
  readonly workspaceId: string;
  /** The key of the tab on screen; empty while the panel is closed. */
  readonly active: string;
  /** The chat's, when it isn't the person's own. */
  readonly repositoryId: string | undefined;
  readonly openTab: (key: string) => void;
  readonly openFile: (path: string) => void;
}

/** The page in the active tab, and the way to open others. */
export function useAgentPageTab({ workspaceId, active, repositoryId, openTab, openFile }: AgentPageTab): {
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
  const Pane = shown && isMotionPiecePath(shown.path) ? MotionPane : AgentPagePane;
  const pane = shown && (
    <RepositoryScope repositoryId={repositoryId ?? ""}>
      <Pane
        key={active}
        workspaceId={workspaceId}
        page={shown}
        onChoose={(revision) => setChosen({ key: active, revisionId: revision })}
      />
    </RepositoryScope>
  );
  return { panel, pane };
}
