import { useShared } from "~/pages/base/shared-value.ts";
import { AgentPagesContext } from "~/pages/threads/log/contexts.ts";
import { isSamePage } from "~/pages/threads/log/page-versions.ts";

/** The pages that the chat has presented, and which of a task's files are such pages. */
export function usePresentedPages(taskId: string) {
  const pages = useShared(AgentPagesContext, ({ presented }) => presented);
  const isPage = (path: string): boolean =>
    pages.some((page) => page.sessionId === taskId && isSamePage(page.path, path));
  return { pages, isPage };
}
