import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { hasChanged, publishedAs } from "~/pages/repositories/revisions/published-as.ts";
import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import type { OpenResult, TaskOutput } from "./output-kinds.ts";

/** The run that made some files. */
export interface OutputPlace {
  readonly workspaceId: string;
  readonly taskId: string;
  /** What the service tells of its files, by path. */
  readonly stored: ReadonlyMap<string, PresentedFile>;
  /** When it ended, in milliseconds since the epoch; 0 while it isn't known what the service tells. */
  readonly endedAt: number;
  /** Without it, what it made only shows. */
  readonly onOpenResult: OpenResult | undefined;
}

/** A file as its run made it, looked up once it is near the view. */
export function useOutputFile(place: OutputPlace, output: Pick<TaskOutput, "path">, isNear: boolean) {
  const { workspaceId, stored, endedAt } = place;
  const ownRepositoryId = useRepositoryId(workspaceId);
  const path = normalizeWorkspacePath(output.path);
  const record = stored.get(path);
  const repositoryId = record?.repositoryId || ownRepositoryId;
  const shown = path === "/" ? undefined : publishedAs(record, { path, repositoryId, endedAt });
  const { state, file } = usePublishedFile(workspaceId, shown, { enabled: isNear });
  const isMissing = state === "missing" || state === "failed";
  const isChanged = hasChanged(record ?? {}, file);
  const isUploading = !file && !isMissing && !record?.published && record?.uploading === true;
  const isMoved = state === "missing" && (record?.published === true || record?.replaced === true);
  const revisionId = file?.current ? "" : file?.revisionId;
  return {
    record,
    shown,
    file,
    isMissing,
    isChanged,
    isUploading,
    missingText: isMoved ? "Moved or deleted" : "Couldn’t show this file",
    /** Follows the file's name where only words tell how it is. */
    ending: isUploading
      ? ", still uploading"
      : isMoved
        ? ", moved or deleted"
        : isChanged
          ? ", updated since"
          : "",
    place: { repositoryId, path, revisionId, contentId: file?.contentId },
  };
}
