import { useMutation } from "@tanstack/react-query";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { restoreRevision } from "~/pages/files/client/restore-revision.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { withRecord } from "../data/notes-document.ts";
import type { MotionNotes } from "../data/use-motion-notes.ts";
import { motionVersions, type MotionVersion } from "../data/versions.ts";
import { tellOfPiece, tellPieceFailure } from "./motion-toast.ts";
import type { PieceVersions } from "./use-piece-versions.ts";

interface RestoreOptions {
  readonly path: string;
  readonly presented: readonly PresentedUi[];
  readonly notes: MotionNotes;
  readonly versions: PieceVersions;
  readonly author: string;
}

/** Makes an earlier version the newest again. */
export function useRestore({ path, presented, notes, versions, author }: RestoreOptions) {
  return useMutation({
    mutationFn: async ({ number: from, revision }: MotionVersion) => {
      const source = notes.needSource();
      if (revision !== versions.newestRevision)
        await restoreRevision(source, revision, normalizeWorkspacePath(path));
      const at = new Date().toISOString();
      const written = await notes.change((document) => {
        const v = (motionVersions(document, presented).at(-1)?.number ?? 0) + 1;
        const restored = { revision, at, by: author, from, v };
        return { ...document, restores: withRecord(document.restores, restored) };
      });
      return `Restored v${from} as v${written.restores.at(-1)?.v}`;
    },
    onSuccess: (text) => {
      versions.choose(undefined);
      tellOfPiece(text);
    },
    onError: (error) => tellPieceFailure(error),
  });
}
