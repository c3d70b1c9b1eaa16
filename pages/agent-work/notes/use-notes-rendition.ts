import { officeDocKind } from "~/pages/repositories/document-kinds.ts";
import { useFileAtPath } from "~/pages/repositories/revisions/use-file-at-path.ts";
import type { Thumbnail } from "~/pages/repositories/thumbnails.ts";
import { useThumbnail } from "~/pages/repositories/use-thumbnail.ts";
import type { NotesPlace } from "./note-image.tsx";

/** What the service has made of an office document so that notes can be left on it; nothing for other files. */
export function useNotesRendition(
  path: string,
  { workspaceId, repositoryId }: NotesPlace,
): Thumbnail | undefined {
  const { file } = useFileAtPath(workspaceId, repositoryId, officeDocKind(path) ? path : "");
  return useThumbnail({ workspaceId, repoId: repositoryId }, file?.contentId ?? "").data;
}
