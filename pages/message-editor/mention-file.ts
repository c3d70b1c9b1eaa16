/*
 * Answers what a path in a repository is now and which small picture can stand for it. The query
 * first settles the project branch, then finds the entry on it, and from there takes one of
 * several ways: a folder has no picture, a motion piece uses its storyboard, and other media use a
 * thumbnail or else the file itself. A path that can't be found fails the query, while a missing
 * thumbnail or storyboard only costs the picture.
 */
import { queryOptions, type QueryClient } from "@tanstack/react-query";
import { NodeKind, type ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { parseStoryboard, type Storyboard } from "~/pages/agent-pages/motion/data/storyboard.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { isSvgPath, mediaKindOfPath } from "~/pages/base/media-kinds.ts";
import { isMotionPiecePath, motionPieceFolder } from "~/pages/base/piece-paths.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { projectBranchQuery, type Repository, type RepositorySource } from "~/pages/repositories/branches.ts";
import { readsFiles } from "~/pages/repositories/files-read.ts";
import { thumbnailQuery } from "~/pages/repositories/thumbnail-query.ts";
import type { MentionPictureInfo } from "./mention-picture-element.ts";

interface MentionFile {
  readonly isFolder: boolean;
  readonly picture?: MentionPictureInfo;
}

/** As long as the addresses of pictures hold. */
const freshMs = 10 * 60_000;

/** What a mentioned file is now, and its small picture. Fails when there is no such file. */
export function mentionFileQuery(repository: Repository, path: string) {
  const { workspaceId, repoId } = repository;
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "path", path, `mention:${repoId}`),
    // The signal ends the file requests once the query is cancelled.
    queryFn: ({ client, signal }) => readMentionFile(client, repository, path, signal),
    meta: readsFiles(repoId, path, "content"),
    enabled: workspaceId !== "" && repoId !== "",
    staleTime: freshMs,
    retry: false,
    refetchOnWindowFocus: false,
  });
}

async function readMentionFile(
  cache: QueryClient,
  repository: Repository,
  path: string,
  signal: AbortSignal,
): Promise<MentionFile> {
  // A branch already in the cache is used without asking again.
  const { branchId } = await cache.ensureQueryData(projectBranchQuery(repository));
  const files = reader({ repository, branchId }, signal);
  const entry = await files.find(path);
  if (entry.kind === NodeKind.DIRECTORY) return { isFolder: true };
  // Comes before the check of the media kind, since a piece takes its picture from another file in
  // its folder.
  if (isMotionPiecePath(path))
    return { isFolder: false, ...(await pieceFrame(files, motionPieceFolder(path), signal)) };
  const kind = mediaKindOfPath(path);
  // Plain files stop here, so no thumbnail is asked for and no address is opened.
  if (kind === "file") return { isFolder: false };
  const url = await thumbnailOf(cache, repository, entry);
  // An SVG is shown only through its thumbnail; its own address is never used as a picture.
  if (!url && isSvgPath(path)) return { isFolder: false };
  // Without a thumbnail, an image or video is shown from its full file, under its own kind.
  return {
    isFolder: false,
    picture: url ? { kind: "image", url } : { kind, url: await files.address(entry) },
  };
}

/** The address of a file's small picture; nothing where there is none, or none yet. */
async function thumbnailOf(
  cache: QueryClient,
  repository: Repository,
  { selection }: ZmfsNode,
): Promise<string | undefined> {
  if (!selection?.contentId) return undefined;
  const query = thumbnailQuery(repository, selection.contentId);
  // A failed thumbnail counts as none, and so does an empty address.
  return (await cache.fetchQuery(query).catch(() => undefined))?.url || undefined;
}

/** The first still of a motion piece, when the agent has drawn a storyboard of it. */
async function pieceFrame(
  files: ReturnType<typeof reader>,
  folder: string,
  signal: AbortSignal,
): Promise<Pick<MentionFile, "picture">> {
  try {
    // Both files are needed: if either is missing, the whole attempt ends in the catch below.
    const [url, factsUrl] = await Promise.all([
      files.find(`${folder}/check/storyboard.jpg`).then((sheet) => files.address(sheet)),
      files.find(`${folder}/check/storyboard.json`).then((facts) => files.address(facts)),
    ]);
    // A redirect makes the fetch reject, which also leads to the icon.
    const answer = await fetch(factsUrl, { credentials: "omit", redirect: "error", signal });
    const value = answer.ok ? ((await answer.json()) as unknown) : undefined;
    // After an unsuccessful answer the value is undefined and the duration NaN.
    const board = parseStoryboard(value, Number((value as Partial<Storyboard> | undefined)?.duration));
    if (!board) return {};
    const { cell, columns, count } = board;
    // The last row may be partly filled: 10 frames in 4 columns make 3 rows. A cell of 160 by 90
    // gives an aspect of about 1.78.
    const rows = Math.ceil(count / columns);
    return { picture: { kind: "frame", url, rows, aspect: cell.w / cell.h } };
  } catch {
    // The piece itself is there, so the mention stands with an icon.
    return {};
  }
}

function reader({ repository, branchId }: RepositorySource, signal: AbortSignal) {
  const selector = { at: { case: "branchId", value: branchId } } as const;
  return {
    async find(path: string): Promise<ZmfsNode> {
      const request = { repository, selector, path: normalizeWorkspacePath(path) };
      const { entry } = await fileClient.resolvePath(request, { signal });
      if (!entry) throw new Error("The service answered without a file.");
      return entry;
    },
    // Opens by node id, so a file has to be found before it can be addressed.
    async address({ nodeId }: ZmfsNode): Promise<string> {
      return (await fileClient.openRead({ repository, selector, nodeId }, { signal })).downloadUrl;
    },
  };
}
