import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { prepareAgentFrame } from "../agent-frame/agent-frame.tsx";
import { loadMotionView } from "../motion/load-motion-view.ts";

const intentMs = 50;

/** Reads a version of a page as soon as the person seems to want it. */
export function usePrefetchPage(workspaceId: string, path: string, revisionId: string) {
  const client = useQueryClient();
  const repoId = useRepositoryId(workspaceId);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const prefetch = async (): Promise<void> => {
    if (!revisionId || !repoId) return;
    const isMotion = isMotionPiecePath(path);
    if (isMotion) loadMotionView().catch(() => {});
    else void prepareAgentFrame(client);
    const { agentKitQuery, kitFontsQuery, presentedPageQuery } =
      await import("../agent-frame/page-queries.ts");
    if (isMotion) {
      void client.prefetchQuery(agentKitQuery("motion"));
      void client.prefetchQuery(kitFontsQuery);
    }
    void client.prefetchQuery({
      ...presentedPageQuery({ workspaceId, repoId }, path, revisionId, { exact: isMotion }),
      retry: false,
    });
  };
  return {
    onPointerEnter: () => {
      timer.current = setTimeout(() => void prefetch(), intentMs);
    },
    onPointerLeave: () => clearTimeout(timer.current),
    onFocus: () => void prefetch(),
  };
}
