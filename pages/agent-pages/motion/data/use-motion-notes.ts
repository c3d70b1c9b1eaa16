import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { holdUnsavedWork } from "~/pages/base/unsaved-work.ts";
import { useChatRepositoryId, useRepositoryId } from "~/pages/conversation/live/data/repository-scope.tsx";
import type { RepositorySource } from "~/pages/files/client/branches.ts";
import { useRepositorySource } from "~/pages/files/client/use-repository-source.ts";
import { emptyMotionNotes, type MotionNotesDocument, notesPathOf } from "./notes-document.ts";
import { motionNotesQuery, type NotesChange, writeMotionNotes } from "./notes-file.ts";
import { motionPieceFolder } from "~/pages/base/piece-paths.ts";

export interface MotionNotes {
  readonly document: MotionNotesDocument;
  readonly isLoaded: boolean;
  readonly source: RepositorySource | undefined;
  /** The piece's files, to be changed; throws while they aren't known, and when they aren't the chat's. */
  readonly needSource: () => RepositorySource;
  /**
   * Shows the change at once, and takes it back when it can't be kept. It may be applied to a document that has it
   * already, which must change nothing.
   */
  readonly change: (change: NotesChange) => Promise<MotionNotesDocument>;
}

/** The notes of a piece. A new version, by its revision, begins with a fresh reading. */
export function useMotionNotes(workspaceId: string, piecePath: string, newestRevision: string): MotionNotes {
  const cache = useQueryClient();
  const repositoryId = useRepositoryId(workspaceId);
  const isForeign = useChatRepositoryId(workspaceId) !== repositoryId;
  const { source } = useRepositorySource(workspaceId, repositoryId);
  const path = notesPathOf(motionPieceFolder(piecePath));
  const key = queryKeys.motion(workspaceId, path, newestRevision);
  const { data = emptyMotionNotes, isSuccess } = useQuery(motionNotesQuery(source, path, key));
  const [pending, setPending] = useState<readonly NotesChange[]>([]);
  const writes = useRef<Promise<unknown>>(Promise.resolve());
  // A note on its way would be lost with the page.
  const isWriting = pending.length > 0;
  useEffect(() => (isWriting ? holdUnsavedWork() : undefined), [isWriting]);

  const needSource = (): RepositorySource => {
    if (!source) throw new Error("These files aren’t ready yet.");
    if (isForeign)
      throw new Error("This piece was made before your own files, so it can be watched but not changed.");
    return source;
  };
  const change = async (apply: NotesChange): Promise<MotionNotesDocument> => {
    const files = needSource();
    setPending((all) => [...all, apply]);
    // One after the other: what is sent to the agent has to hold the note that was written just before.
    const write = writes.current.then(() => writeMotionNotes(files, path, apply));
    writes.current = write.catch(() => {});
    try {
      const written = await write;
      await cache.cancelQueries({ queryKey: key, exact: true });
      cache.setQueryData(key, written);
      return written;
    } catch (error) {
      void cache.invalidateQueries({ queryKey: queryKeys.motion(workspaceId, path) });
      throw error;
    } finally {
      // Those who follow the cache hear of it a moment later.
      setTimeout(() => setPending((all) => all.filter((one) => one !== apply)));
    }
  };
  return {
    document: pending.reduce((document, apply) => apply(document), data),
    isLoaded: isSuccess,
    source,
    needSource,
    change,
  };
}
