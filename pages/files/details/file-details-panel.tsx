import { useQuery } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { errorText } from "~/pages/repositories/errors.ts";
import { InfoList, InfoRow } from "~/pages/repositories/kinds/info-list.tsx";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { canWriteQuery } from "~/pages/repositories/repository-role.ts";
import { useFilesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Skeleton, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { FileDetailsList } from "./file-details-list.tsx";

interface FileDetailsPanelProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly path: string;
  /** Shows the file as it was then. */
  readonly revisionId?: string;
  /** Says better than its name what the file is. */
  readonly kind?: string;
  /** More facts. */
  readonly extra?: ReactNode;
  /** Stands in place of the saved versions. */
  readonly history?: ReactNode;
  /** People who may edit the files can bring back earlier versions here. */
  readonly restorable?: boolean;
}

/** What is known of the file at a path. */
export function FileDetailsPanel(props: FileDetailsPanelProps) {
  const { workspaceId, repositoryId, path, revisionId, kind, extra, history, restorable = false } = props;
  const { source, error: sourceError } = useRepositorySource(workspaceId, repositoryId);
  const { data: file, error: fileError } = useQuery(fileQuery(source, path, revisionId));
  const { data: canWrite = false } = useQuery({
    ...canWriteQuery({ workspaceId, repoId: repositoryId }),
    enabled: restorable,
  });
  useFilesKeeper(workspaceId, repositoryId);
  const error = sourceError ?? fileError;
  if (file && source)
    return (
      <FileDetailsList
        // The choices about one file are none about another.
        key={path}
        file={file}
        source={source}
        canRestore={restorable && canWrite}
        onNotice={(text) => toast(text)}
        kind={kind}
        extra={extra}
        history={history}
      />
    );
  if (!error)
    return (
      <Skeleton label="Loading details">
        <SkeletonText lines={4} />
      </Skeleton>
    );
  if (!extra && !history) return <ErrorNotice>{errorText(error)}</ErrorNotice>;
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-5">
      <InfoList>
        {kind !== undefined && <InfoRow label="Type" value={kind} />}
        {extra}
      </InfoList>
      {history}
    </div>
  );
}
