import { hashKey, useQueries, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { anyErrorMessage, isNotFound } from "~/pages/api/errors.ts";
import { projectBranchQuery } from "~/pages/repositories/branches.ts";
import { isExpiredRevision } from "~/pages/repositories/errors.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { detectAgentKits } from "../document/agent-kits.ts";
import { FinalFrameRefusal } from "./frame-refusal.ts";
import { touchPageQuery } from "./kept-pages.ts";
import { agentKitQuery, agentPageQuery, agentStylesheetQuery } from "./page-queries.ts";
import type { AgentFrameProps } from "./shown-page.ts";

/** All that a page's document is made of. */
export interface PageParts {
  readonly html: string;
  readonly kitScripts: readonly string[];
  readonly stylesheet: string;
}

interface WantedPage extends Pick<AgentFrameProps, "workspaceId" | "ui" | "shown"> {
  /** No other version will do. */
  readonly exact?: boolean;
}

interface PageText {
  readonly html: string | undefined;
  /** The branch with the files as they are now; empty until it is known. */
  readonly branchId: string;
  /** Absent until everything has come. */
  readonly parts: PageParts | undefined;
  readonly failure: PageFailure | undefined;
}

export interface PageFailure {
  /** Empty when there is nothing to say. */
  readonly text: string;
  /** The service no longer has that version. */
  readonly isGone: boolean;
  /** Absent where trying again can't help. */
  readonly retry?: () => void;
  readonly retrying: boolean;
}

/** Reads a page, and with it the kits that it is built on. */
export function usePageText({ workspaceId, ui, shown, exact = false }: WantedPage): PageText {
  const repository = { workspaceId, repoId: useRepositoryId(workspaceId) };
  const branch = useQuery(projectBranchQuery(repository));
  const building = shown.kind === "live" ? shown.building : undefined;
  const { revisionId } = shown;
  const branchId = branch.data?.branchId ?? "";
  const pageQuery = agentPageQuery({
    repository,
    selector: {
      at: revisionId ? { case: "revisionId", value: revisionId } : { case: "branchId", value: branchId },
    },
    path: ui,
    cacheKey: cacheKeyOf(shown, branchId),
    arriving: shown.kind === "question" ? shown.open !== undefined && !revisionId : (shown.arriving ?? false),
    fallsBack: shown.kind === "live" && !exact,
  });
  const page = useQuery(building ? { ...pageQuery, enabled: false } : pageQuery);
  useKeptPage(hashKey(pageQuery.queryKey));

  const html = building?.html ?? page.data?.html;
  const needed = detectAgentKits(html ?? "");
  const kits = useQueries({ queries: needed.map(agentKitQuery) });
  const stylesheet = useQuery(agentStylesheetQuery);
  const kitScripts = kits.flatMap(({ data }) => (data === undefined ? [] : [data]));
  const isWhole = html !== undefined && stylesheet.data !== undefined && kitScripts.length === kits.length;

  const failed = [...(building ? [] : [branch, page]), ...kits].filter(({ error }) => error !== null);
  const isKit = kits.some(({ error }) => error !== null);
  const unwritten = shown.kind === "live" && isNotFound(page.error) ? shown.unwritten : undefined;
  return {
    html,
    branchId,
    // A motion piece has a look of its own.
    parts: isWhole
      ? { html, kitScripts, stylesheet: needed.includes("motion") ? "" : stylesheet.data }
      : undefined,
    failure: failed[0]?.error
      ? {
          text: isKit
            ? "This page couldn’t be opened: Zumo’s kit didn’t load."
            : (unwritten ?? failureText(failed[0].error)),
          isGone: isExpiredRevision(failed[0].error),
          ...(!(unwritten !== undefined || failed[0].error instanceof FinalFrameRefusal) && {
            retry: () => failed.forEach(({ refetch }) => void refetch()),
          }),
          retrying: failed.some(({ isFetching }) => isFetching),
        }
      : undefined,
  };
}

/** Presented versions share one entry, wherever they show. */
function cacheKeyOf(shown: AgentFrameProps["shown"], branchId: string): string {
  if (shown.kind === "live")
    return shown.building
      ? `agent-ui:building:${shown.building.key}`
      : `agent-ui:${shown.revisionId || branchId}`;
  return shown.revisionId ? `agent-ui:question:${shown.revisionId}` : `agent-ui:${shown.ask}:${branchId}`;
}

function useKeptPage(hash: string): void {
  const client = useQueryClient();
  useEffect(() => {
    touchPageQuery(client, hash);
    // Once more after the page has closed: of all closed pages, this one is now the most likely to come back.
    return () => void setTimeout(() => touchPageQuery(client, hash));
  }, [client, hash]);
}

function failureText(error: unknown): string {
  if (error instanceof FinalFrameRefusal) return `This page couldn’t be opened: ${error.message}.`;
  if (isExpiredRevision(error)) return "This version of the page is no longer available.";
  if (isNotFound(error)) return "This page couldn’t be opened: its file isn’t in Finder.";
  return anyErrorMessage(error);
}
