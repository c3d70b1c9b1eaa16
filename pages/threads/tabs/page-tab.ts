import type { Turn } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { isSamePage } from "../log/page-versions.ts";
import { isTurnBusy } from "../model/turns.ts";
import { useThreadView } from "../thread.ts";
import { presentedTitle } from "./page-title.ts";
import type { PagePlace } from "./panel-context.ts";

/** What pages were called while they were made. When nothing comes of one, nobody else remembers. */
const givenTitles = new Map<string, string>();

/** The title that the agent gave a page; nothing where only its path is known, or its folder tells more. */
export function usePageTitle(workspaceId: string, page: PagePlace | undefined): string | undefined {
  const { sessionId = "", path = "" } = page ?? {};
  return useThreadView(workspaceId, sessionId, ({ presentedUis, session }) => {
    if (isMotionPiecePath(path)) return undefined;
    const title = presentedTitle(presentedUis.filter((one) => isSamePage(one.path, path)));
    const { building = "", buildingTitle = "" } = session?.turn ?? {};
    const key = `${sessionId} ${normalizeWorkspacePath(path)}`;
    if (building && buildingTitle && isSamePage(building, path))
      givenTitles.set(key, shownName(buildingTitle));
    return title || givenTitles.get(key);
  });
}

/** The agent is making the page now. */
export function useIsPageBuilding(workspaceId: string, page: PagePlace | undefined): boolean {
  const { sessionId = "", path = "" } = page ?? {};
  return useThreadView(workspaceId, sessionId, ({ session }) => isBuilding(session?.turn, path)) ?? false;
}

export function isBuilding(turn: Turn | undefined, path: string): boolean {
  return isTurnBusy(turn) && !!turn?.building && isSamePage(turn.building, path);
}
