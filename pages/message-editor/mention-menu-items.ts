/*
 * Turns what is typed after "@" or "/" into the rows of the mention menu. A "/" lists the chat's
 * skills, filtered here; an "@" joins files the conversation has shown, apps, and a delayed search
 * on the server. While that search lags behind the typing, its earlier answer is filtered locally
 * so that the list stays steady. The list builders are plain functions apart from the hook, so
 * they work without React.
 */
import { queryOptions, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { searchKey } from "~/packages/agreed/search-key.ts";
import type { App } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import type { FileMatch, ListSkillsResponse } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { useApps } from "~/pages/agent-pages/apps/apps.ts";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { MentionLink } from "~/pages/base/mentions.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { withoutSlash } from "~/pages/base/workspace-path.ts";
import { baseName, shownNameOf } from "~/pages/repositories/path-names.ts";
import { useDebouncedValue } from "~/pages/ui/hooks.ts";
import type { MentionTrigger } from "./mention-trigger.ts";

/** A page or file that the conversation has shown; the newest first. */
export interface NamedFile {
  readonly path: string;
  readonly title: string;
  readonly meta: string;
  /** The path of a still of it. */
  readonly poster?: string | undefined;
}

export interface MentionMenuItem {
  readonly mention: MentionLink;
  readonly group: string;
  readonly meta?: string;
  readonly about?: string;
  readonly poster?: string | undefined;
  /** The word for an app's icon. */
  readonly icon?: string;
}

interface Place {
  readonly workspaceId: string;
  readonly sessionId: string;
  readonly repositoryId: string;
  readonly named: readonly NamedFile[];
}

export interface MentionMenuItems {
  readonly items: readonly MentionMenuItem[];
  /**
   * True only while there is nothing to show yet; a list that is merely being refreshed doesn't
   * count.
   */
  readonly waiting: boolean;
  readonly failed: unknown;
}

const searchDelayMs = 150;
const nothing: MentionMenuItems = { items: [], waiting: false, failed: undefined };

/** What can be mentioned for what the person has typed. */
export function useMentionMenuItems(
  trigger: MentionTrigger | undefined,
  { workspaceId, sessionId, repositoryId, named }: Place,
): MentionMenuItems {
  // Names are put through the same function before they are compared, so both sides have the same
  // form.
  const query = searchKey(trigger?.query ?? "");
  const isFile = trigger?.char === "@";
  // For a skill the value is empty, which keeps the file search off.
  const settled = useDebouncedValue(isFile ? query : "", searchDelayMs);
  const skills = useQuery({
    ...chatSkillsQuery(workspaceId, sessionId),
    enabled: trigger?.char === "/" && workspaceId !== "",
  });
  const apps = useApps(workspaceId, repositoryId);
  const search = useQuery({
    ...fileSearchQuery(workspaceId, repositoryId, settled),
    enabled: isFile && query !== "" && settled !== "" && workspaceId !== "" && repositoryId !== "",
    // The list would jump with every letter if the last answer went before the next one came.
    placeholderData: (earlier) => earlier,
  });
  // The pause before the request counts as searching too; otherwise the menu would say that
  // nothing matches before anything was asked.
  const isSearching = query !== "" && (settled !== query || search.isFetching);
  // The placeholder may still hold the answer to an earlier query, which must not show once the
  // query is empty.
  const files = query === "" ? undefined : search.data;
  // True when the files at hand may answer another query than the one now typed.
  const isEarlier = search.isPlaceholderData || settled !== query;

  return useMemo(() => {
    if (!trigger) return nothing;
    if (!isFile) {
      return { items: skillItems(query, skills.data), waiting: skills.isLoading, failed: skills.error };
    }
    // After "he" becomes "her", the files found for "he" stay if their base name holds "her". A
    // settled answer is taken as the server gave it, even where the match isn't in the name.
    const found = isEarlier ? matching(query, files ?? [], ({ path }) => baseName(path)) : (files ?? []);
    const items = fileItems(query, named, apps.data ?? [], found);
    // An error left from an earlier search means nothing once the query is empty. The items are
    // still returned beside a failure, so what did load can be picked.
    const failed = apps.error ?? (query === "" ? undefined : search.error);
    return { items, waiting: isSearching && items.length === 0, failed };
  }, [
    trigger,
    isFile,
    query,
    skills.data,
    skills.isLoading,
    skills.error,
    named,
    apps.data,
    apps.error,
    files,
    isEarlier,
    isSearching,
    search.error,
  ]);
}

/** What can be mentioned with "/" in a chat, with what each of them does. */
export function chatSkillsQuery(workspaceId: string, sessionId: string) {
  return queryOptions({
    queryKey: queryKeys.chatSkills(workspaceId, sessionId),
    queryFn: ({ signal }) => contextClient.listSkills({ workspaceId, sessionId }, { signal }),
    staleTime: 30_000,
  });
}

function fileSearchQuery(workspaceId: string, repositoryId: string, query: string) {
  return queryOptions({
    queryKey: queryKeys.repositoryFiles(repositoryId, query, "mention"),
    queryFn: async ({ signal }) => {
      // Asks for a few more than the six shown, as folders and files already in the chat group are
      // dropped afterwards.
      const request = { workspaceId, repositoryIds: [repositoryId], query, pageSize: 8 };
      return (await contextClient.searchRepositoryFiles(request, { signal })).files;
    },
    staleTime: 10_000,
    retry: false,
  });
}

export function skillItems(
  query: string,
  skills: Pick<ListSkillsResponse, "skills" | "more"> | undefined,
): readonly MentionMenuItem[] {
  // The second list has names only; its empty description is left off the item further down.
  const all = [
    ...(skills?.skills ?? []).map(({ name, description }) => ({ name, about: description })),
    ...(skills?.more ?? []).map((name) => ({ name, about: "" })),
  ];
  return matching(query, all, ({ name }) => name).map(({ name, about }) => ({
    mention: { kind: "skill", label: name, ref: name },
    group: "Skills",
    ...(about && { about }),
  }));
}

/**
 * The groups come in a fixed order, each cut to its limit after matching. References lose the
 * leading slash: "/shots/hero.png" becomes "shots/hero.png" with "shots" as its folder. A file at
 * the top, such as "/hero.txt", has no folder left and shows "Finder".
 */
export function fileItems(
  query: string,
  named: readonly NamedFile[],
  apps: readonly Pick<App, "id" | "name" | "folder" | "icon" | "archivedAt">[],
  found: readonly Pick<FileMatch, "path" | "directory">[],
): readonly MentionMenuItem[] {
  // With nothing typed the lists are shorter.
  const limit = query ? 6 : 4;
  const shown = matching(query, named, ({ title }) => title).slice(0, limit);
  // Built after the cut, so a chat file that fell past the limit can still come up under Files.
  const shownPaths = new Set(shown.map(({ path }) => withoutSlash(path)));
  const used = apps.filter(({ archivedAt }) => !archivedAt);
  const others = found.filter(({ path, directory }) => !directory && !shownPaths.has(withoutSlash(path)));
  return [
    ...shown.map(({ title, path, meta, poster }): MentionMenuItem => ({
      mention: { kind: "file", label: shownName(title), ref: withoutSlash(path) },
      group: "In this chat",
      meta,
      poster,
    })),
    ...matching(query, used, ({ name }) => name)
      .slice(0, limit)
      .map(({ id, name, folder, icon }): MentionMenuItem => ({
        mention: { kind: "app", label: shownName(name), ref: id },
        group: "Apps",
        meta: `App · ${folder}`,
        icon,
      })),
    ...others.slice(0, 6).map(({ path }): MentionMenuItem => ({
      mention: { kind: "file", label: shownNameOf(path), ref: withoutSlash(path) },
      group: "Files",
      meta: withoutSlash(path).split("/").slice(0, -1).join("/") || "Finder",
    })),
  ];
}

/** Those whose name holds the query; names that begin with it come first. */
function matching<Item>(
  query: string,
  items: readonly Item[],
  name: (item: Item) => string,
): readonly Item[] {
  const holds = items.filter((item) => searchKey(name(item)).includes(query));
  const begins = (item: Item): boolean => searchKey(name(item)).startsWith(query);
  // Both halves keep the order they came in, so newest first survives within each. An empty query
  // is held by every name and also begins it, which leaves the list as it was.
  return [...holds.filter(begins), ...holds.filter((item) => !begins(item))];
}
