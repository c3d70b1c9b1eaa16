import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import type { ZmfsNode } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import { followRepository } from "~/pages/api/follow-repository.ts";
import { SharedStreams } from "~/pages/api/shared-streams.ts";
import { getMainBranch, projectBranchQuery, type Repository } from "../branches.ts";
import { rawEntryOf } from "../file-entry.ts";
import { type MovedFile, tellFilesMoved } from "../files-moved.ts";
import { baseName, parentPath } from "../path-names.ts";
import { statNode } from "../paths.ts";
import { knownFileEntries, knownFileEntry } from "../queries.ts";
import { syncRepository } from "./repository-sync.ts";
import { type ChangedNodes, unknownChanges } from "./touched-files.ts";
import { updateReads } from "./update-reads.ts";

/** Whoever leaves often makes room for somebody else who shows the same files. */
const leaveMs = 1000;

/** Keeps what is cached of a repository's files up to date, once for everybody who shows them. */
class FilesKeeper {
  readonly #cache: QueryClient;
  readonly #repository: Repository;
  readonly #streams = new SharedStreams();
  /** The revision that the cache was brought to. */
  #reached = "";
  /** Whether the service's news arrive. */
  #isLive = false;
  /** Asks for what is new without waiting for news; absent while nobody shows the files. */
  #ask: (() => void) | undefined;
  /** Where the person has moved things, by id, until the news tell of it too. */
  readonly #ownMoves = new Map<string, string>();

  constructor(cache: QueryClient, repository: Repository) {
    this.#cache = cache;
    this.#repository = repository;
  }

  /** For whoever shows files, until they call what this gives. */
  follow(): () => void {
    const leave = this.#streams.join("", (ended) => this.#start(ended));
    return () => void setTimeout(leave, leaveMs);
  }

  /**
   * For whoever has changed files. What was moved or deleted shows in the listings at once; the rest comes with the
   * service's news, or is asked for while those don't arrive.
   */
  changed(moves: readonly Pick<MovedFile, "from" | "to">[] = []): void {
    if (moves.length > 0) this.#showMoves(moves);
    if (!this.#ask) this.refresh();
    else if (!this.#isLive) this.#ask();
  }

  /** For whoever has found a file elsewhere that was moved while nobody followed it. */
  found(file: MovedFile): void {
    this.#tellMoved([file]);
  }

  /** For whoever has found a file to which the listing of its long folder hasn't come yet. */
  listed(node: ZmfsNode): void {
    this.#update(new Map([[node.nodeId, node]]));
  }

  /** Reads everything again, for somebody who wants to be sure. */
  refresh(): void {
    updateReads(this.#kept, unknownChanges);
  }

  get #kept() {
    const { workspaceId, repoId: repositoryId } = this.#repository;
    return { cache: this.#cache, workspaceId, repositoryId };
  }

  #showMoves(moves: readonly Pick<MovedFile, "from" | "to">[]): void {
    const entryAt = knownFileEntries(this.#cache, this.#repository);
    const nodeAt = (path: string) => rawEntryOf(entryAt(path));
    const placed = moves.map(({ from, to }) => ({ from, to, node: nodeAt(from) }));
    const nodes = placed.flatMap(({ from, to, node }) =>
      // Without the new folder's id it only leaves the old listing: the new one isn't on screen.
      node ? [[node.nodeId, (to !== undefined && movedNode(node, from, to, nodeAt)) || "gone"] as const] : [],
    );
    for (const { node, to } of placed) if (node && to !== undefined) this.#ownMoves.set(node.nodeId, to);
    this.#tellMoved(placed.map(({ from, to, node }) => ({ nodeId: node?.nodeId ?? "", from, to })));
    this.#update(new Map(nodes));
  }

  #update(nodes: ChangedNodes): void {
    updateReads(this.#kept, { nodes, folders: new Set(), paths: new Set(), moved: [] });
  }

  #tellMoved(moved: readonly MovedFile[]): void {
    const isFile = (path: string) =>
      rawEntryOf(knownFileEntry(this.#cache, this.#repository, path)) !== undefined;
    tellFilesMoved(this.#repository, moved, isFile);
  }

  #start(ended: () => void): () => void {
    const end = new AbortController();
    const [cache, repository] = [this.#cache, this.#repository];
    const branchQuery = projectBranchQuery(repository);
    this.#isLive = false;
    this.#ask = syncRepository(
      {
        ...this.#kept,
        startsAt: this.#reached,
        onReached: (revisionId) => (this.#reached = revisionId),
        onMoved: (moved) => this.#tellMoved(this.#withoutOwn(moved)),
        onLive: (live) => (this.#isLive = live),
        onEnded: () => {
          this.#isLive = false;
          ended();
        },
        follow: followRepository,
        client: versionClient,
        async readHead() {
          // Not by the query, as a reading of it that is under way may have begun before the news.
          const branch = await getMainBranch(repository, end.signal);
          cache.setQueryData(branchQuery.queryKey, branch);
          return branch.headRevisionId;
        },
        async lookUp(nodeId) {
          const { branchId } = await cache.fetchQuery(branchQuery);
          return statNode({ repository, branchId }, nodeId, end.signal);
        },
      },
      end.signal,
    );
    return () => {
      end.abort();
      this.#ask = undefined;
    };
  }

  /** What the person has moved was told when they did it. Somebody else may have moved it on since. */
  #withoutOwn(moved: readonly MovedFile[]): readonly MovedFile[] {
    return moved.flatMap((one) => {
      const from = this.#ownMoves.get(one.nodeId) ?? one.from;
      this.#ownMoves.delete(one.nodeId);
      return from === one.to ? [] : [{ ...one, from }];
    });
  }
}

function movedNode(
  node: ZmfsNode,
  from: string,
  to: string,
  nodeAt: (path: string) => ZmfsNode | undefined,
): ZmfsNode | undefined {
  const isRenamed = parentPath(to) === parentPath(from);
  const parentNodeId = isRenamed ? node.parentNodeId : nodeAt(parentPath(to))?.nodeId;
  return parentNodeId === undefined ? undefined : { ...node, parentNodeId, name: baseName(to) };
}

const keepers = new WeakMap<QueryClient, Map<string, FilesKeeper>>();

export function filesKeeper(cache: QueryClient, repository: Repository): FilesKeeper {
  const own = keepers.get(cache) ?? new Map<string, FilesKeeper>();
  keepers.set(cache, own);
  const key = `${repository.workspaceId}/${repository.repoId}`;
  const keeper = own.get(key) ?? new FilesKeeper(cache, repository);
  own.set(key, keeper);
  return keeper;
}

/** Keeps the files of a repository up to date for as long as they are on screen. */
export function useFilesKeeper(workspaceId: string, repositoryId: string): FilesKeeper {
  const cache = useQueryClient();
  const keeper = useMemo(
    () => filesKeeper(cache, { workspaceId, repoId: repositoryId }),
    [cache, workspaceId, repositoryId],
  );
  useEffect(
    () => (workspaceId && repositoryId ? keeper.follow() : undefined),
    [keeper, workspaceId, repositoryId],
  );
  return keeper;
}
