import { queryOptions } from "@tanstack/react-query";
import { isFinalError } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { assetUrl } from "~/pages/base/assets.ts";
import { restoredFromDisk } from "~/pages/base/kept-on-disk.ts";
import { getMainBranch, type Repository } from "~/pages/repositories/branches.ts";
import { isExpiredRevision } from "~/pages/repositories/errors.ts";
import { branchSelector, type Selector } from "~/pages/repositories/selectors.ts";
import type { AgentKit } from "../document/agent-kits.ts";
import { agentPageLimits } from "../protocol/limits.ts";
import { FinalFrameRefusal } from "./frame-refusal.ts";
import { readPageFile } from "./page-file.ts";

interface PageSource {
  readonly repository: Repository;
  readonly selector: Selector;
  readonly path: string;
  /** What tells this reading of the path from others. */
  readonly cacheKey: string;
  /** The agent may still be saving it. */
  readonly arriving?: boolean;
  /** Shows the page as it is now when its revision is gone. */
  readonly fallsBack?: boolean;
}

const retryMs = 3000;

const kitScripts: Readonly<Record<AgentKit, () => Promise<{ readonly default: string }>>> = {
  ui: () => import("../kits/ui/ui-kit.ts?script"),
  scene: () => import("../kits/scene/scene-kit.ts?script"),
  motion: () => import("../kits/motion/motion-kit.ts?script"),
};

/** The text of a page. */
export function agentPageQuery({
  repository,
  selector,
  path,
  cacheKey,
  arriving = false,
  fallsBack = false,
}: PageSource) {
  const read = async (at: Selector, signal: AbortSignal) =>
    (await readPageFile(repository, at, path, agentPageLimits.html, signal)).text();
  return queryOptions({
    queryKey: queryKeys.files(repository.workspaceId, "path", path, cacheKey),
    enabled: Boolean(repository.repoId && selector.at?.value),
    queryFn: async ({ signal }) => {
      // A page opens with what was entered in it.
      await restoredFromDisk();
      try {
        return { html: await read(selector, signal), expired: false };
      } catch (error) {
        if (!fallsBack || selector.at?.case !== "revisionId" || !isExpiredRevision(error)) throw error;
        const branch = await getMainBranch(repository, signal);
        return { html: await read(branchSelector(branch), signal), expired: true };
      }
    },
    staleTime: ({ state }) => (state.data?.expired ? 0 : Infinity),
    // Without a revision, the page may be another one the next time that it opens.
    ...(selector.at?.case === "branchId" && { gcTime: 0 }),
    retryDelay: retryMs,
    retry: (count, error) => {
      if (error instanceof FinalFrameRefusal || isExpiredRevision(error)) return false;
      return arriving ? count < 20 : count < 2 && !isFinalError(error);
    },
  });
}

/** A version that a task presented: one reading for all that show it. With `exact`, no other version will do. */
export function presentedPageQuery(
  repository: Repository,
  path: string,
  revisionId: string,
  { exact = false } = {},
) {
  return agentPageQuery({
    repository,
    selector: { at: { case: "revisionId", value: revisionId } },
    path,
    cacheKey: `agent-ui:${revisionId}`,
    fallsBack: !exact,
  });
}

/** The text of the script that a page builds on. */
export function agentKitQuery(kit: AgentKit) {
  return queryOptions({
    queryKey: queryKeys.agentKit(kit),
    queryFn: async () => (await kitScripts[kit]()).default,
    staleTime: Infinity,
  });
}

/** The look of the app for pages of the agent's; without it a page is plain, and still works. */
export const agentStylesheetQuery = queryOptions({
  queryKey: queryKeys.agentCSS(false),
  queryFn: () =>
    import("../document/agent-stylesheet.ts").then(
      ({ agentCSS }) => agentCSS,
      () => "",
    ),
  staleTime: Infinity,
});

const kitFonts = [{ family: "Inter", file: "inter.woff2", weight: "100 900", style: "normal" }] as const;

/** The faces of the interface's font that could be fetched. */
export const kitFontsQuery = queryOptions({
  queryKey: queryKeys.kitFonts(),
  queryFn: async ({ signal }) => {
    const faces = await Promise.all(
      kitFonts.map(async ({ file, ...face }) => {
        const answer = await fetch(assetUrl(file), { credentials: "omit", signal });
        return answer.ok ? [{ ...face, data: await answer.arrayBuffer() }] : [];
      }),
    );
    return faces.flat();
  },
  staleTime: Infinity,
  retry: false,
});
