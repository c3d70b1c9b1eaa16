import { useQueries } from "@tanstack/react-query";
import { use } from "react";
import { DragStack } from "~/pages/files/pictures/drag-stack.tsx";
import type { DragPoint } from "~/pages/repositories/drag/file-drag-source.ts";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";

/** Several files on their way. */
export interface FileStack {
  readonly at: DragPoint;
  /** The one under the pointer first. */
  readonly paths: readonly string[];
}

interface FileStackPreviewProps {
  readonly repositoryId: string;
  readonly stack: FileStack;
}

/** The files of messages that are dragged together. */
export function FileStackPreview({ repositoryId, stack: { at, paths } }: FileStackPreviewProps) {
  const { workspaceId } = use(MessageFilesContext);
  const { source } = useRepositorySource(workspaceId, repositoryId);
  const files = useQueries({ queries: paths.map((path) => fileQuery(source, path)) });
  return (
    <DragStack
      repositoryId={repositoryId}
      files={files.flatMap(({ data }) => data ?? [])}
      count={paths.length}
      origin={at}
    />
  );
}
