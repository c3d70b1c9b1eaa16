import { useMutation } from "@tanstack/react-query";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { ConflictingWriteError } from "~/pages/repositories/edits.ts";
import { restoreRevision } from "~/pages/repositories/restore-revision.ts";
import { drawableNotes, momentAfter, withRecord } from "../data/notes-document.ts";
import { settleConflicts } from "../data/notes-file.ts";
import { readPageHead } from "../data/page-head-query.ts";
import type { NotesFile } from "../data/use-motion-notes.ts";
import { motionVersions, type MotionVersion } from "../data/versions.ts";
import { tellOfPiece, tellPieceFailure } from "./motion-toast.ts";
import { sentBefore } from "./note-batches.ts";

interface RestoreOptions {
  readonly path: string;
  readonly presented: readonly PresentedUi[];
  readonly notes: NotesFile;
  readonly newestRevision: string;
  readonly author: string;
  readonly onRestored: () => void;
}

/** Makes an earlier version the newest again. */
export function useRestore(options: RestoreOptions) {
  const { path, presented, notes, newestRevision, author, onRestored } = options;
  return useMutation({
    mutationFn: async ({ number: from, revision }: MotionVersion) => {
      const source = notes.needSource();
      // A write that changes nothing, to see that the notes can be written: the restored version must be noted there.
      const known = await notes.correct((document) => document);
      if (revision !== newestRevision) await restorePage(source, revision, normalizeWorkspacePath(path));
      const head = await readPageHead(source, path);
      const lastMs = Date.parse(motionVersions(known, presented).at(-1)?.at ?? "") || 0;
      // By the clock of the service, as all versions are: one that is ahead here would hide what the agent makes next.
      const at = momentAfter(lastMs + 1, head?.atMs ?? 0);
      const written = await notes.change((document) => {
        const v = (motionVersions(drawableNotes(document), presented).at(-1)?.number ?? 0) + 1;
        return {
          ...sentBefore(document, at),
          restores: withRecord(document.restores, { revision, at, by: author, from, v }),
        };
      });
      return `Restored v${from} as v${written.restores.findLast((one) => one.at === at)?.v}`;
    },
    onSuccess: (text) => {
      onRestored();
      tellOfPiece(text);
    },
    onError: (error) => tellPieceFailure(error),
  });
}

/** When somebody else restores another version in the same moment, the later one counts, and both are versions. */
async function restorePage(source: RepositorySource, revision: string, path: string): Promise<void> {
  try {
    await restoreRevision(source, revision, path);
  } catch (error) {
    if (!(error instanceof ConflictingWriteError)) throw error;
    await settleConflicts(source, path);
    await restoreRevision(source, revision, path);
  }
}
