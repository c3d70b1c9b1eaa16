import { use, useCallback, useLayoutEffect, useRef } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isSamePage } from "../live/log/page-versions.ts";
import { AgentPagePanelContext } from "../live/tabs/panel-context.ts";

type OpenFile = (path: string) => void;

/** Opens what a message names: a page that the agent has presented as a page, and everything else as a file. */
export function useOpenNamed(
  presented: readonly PresentedUi[] | undefined,
  openFile: OpenFile | undefined,
): OpenFile | undefined {
  const panel = use(AgentPagePanelContext);
  // The rows of a log would all be drawn again for a new function.
  const live = useRef({ panel, presented, openFile });
  useLayoutEffect(() => {
    live.current = { panel, presented, openFile };
  });
  const open = useCallback((path: string) => {
    const { current } = live;
    const page = current.presented?.findLast((one) => one.revisionId && isSamePage(one.path, path));
    if (page && current.panel)
      current.panel.open({ sessionId: page.sessionId, path: page.path, revisionId: "" });
    else current.openFile?.(path);
  }, []);
  return openFile && open;
}
