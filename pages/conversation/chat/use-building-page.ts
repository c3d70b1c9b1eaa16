import { use, useEffect } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { isSamePage } from "~/pages/threads/log/page-versions.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import { agentPageTitle } from "~/pages/threads/tabs/page-title.ts";
import { AgentPagePanelContext } from "~/pages/threads/tabs/panel-context.ts";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import { isWritingBeside } from "./writing-beside.ts";

/** The pages that were put before the person as soon as the agent began to make them: once is enough. */
const offered = new Set<string>();

/** The page that the agent is making and that isn't on show. The first one opens by itself, where there is room. */
export function useBuildingPage(tree: readonly Session[]) {
  const panel = use(AgentPagePanelContext);
  const isNarrow = useNarrowLayout();
  const builder = tree.findLast(({ turn }) => isTurnBusy(turn) && turn?.building);
  const { id: sessionId = "", turn } = builder ?? {};
  const path = turn?.building ?? "";
  const key = path && `${turn?.id}:${path}`;
  const hasRoom = !isNarrow && panel?.shown === undefined;
  const open = panel?.open;
  useEffect(() => {
    if (!key || !open || offered.has(key)) return;
    offered.add(key);
    if (hasRoom && !isWritingBeside()) open({ sessionId, path, revisionId: "" });
  }, [key, open, hasRoom, sessionId, path]);
  if (!path || !open || (panel.shown && isSamePage(panel.shown.path, path))) return undefined;
  return {
    title: shownName(turn?.buildingTitle ?? "") || agentPageTitle(path),
    open: () => open({ sessionId, path, revisionId: "" }),
  };
}
