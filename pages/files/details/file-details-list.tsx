import { type ReactNode, useState } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { type FileEntry, rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { InfoList, InfoRow } from "~/pages/repositories/kinds/info-list.tsx";
import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import { joinPath } from "~/pages/repositories/path-names.ts";
import { skillManifestName } from "~/pages/repositories/skill-paths.ts";
import { formatMoment } from "~/pages/ui/format.ts";
import { MediaContextPanel } from "~/pages/viewers/misc/media-context-panel.tsx";
import { ConflictsPanel } from "../history/conflicts-panel.tsx";
import { FileVersionList } from "../history/file-version-list.tsx";

interface FileDetailsListProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
  readonly canRestore?: boolean;
  readonly onNotice: (text: string) => void;
  /** Says better than its name what the file is. */
  readonly kind?: string | undefined;
  /** More facts. */
  readonly extra?: ReactNode;
  /** Stands in place of the saved versions. */
  readonly history?: ReactNode;
}

/** All that is known of a file, the versions that wait for a choice, and those that it had. */
export function FileDetailsList(props: FileDetailsListProps) {
  const { file, source, canRestore = false, onNotice, kind, extra, history } = props;
  const { path, directory, skill, content, pending } = file;
  const node = rawEntryOf(file);
  const isConflicted = node?.conflicted ?? false;
  const [hasConflict, setHasConflict] = useState(isConflicted);
  // The panel with the versions stays after the conflict is resolved: it says what was chosen.
  if (isConflicted && !hasConflict) setHasConflict(true);
  const { imageWidth: width = 0, imageHeight: height = 0 } = content ?? {};
  const isMedia = /^(?:image|video)\//.test(content?.mimeType ?? "");
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-5">
      <InfoList>
        <InfoRow label="Type" value={kind ?? fileKindLabel(file)} />
        {!directory && kind === undefined && (
          <InfoRow label="Size" value={formatSizeDecimal(content?.sizeBytes)} />
        )}
        {width > 0 && (
          <>
            <InfoRow label="Resolution" value={`${width} × ${height}`} />
            <InfoRow label="Megapixels" value={megapixels.format((width * height) / 1_000_000)} />
          </>
        )}
        <InfoRow label="Modified" value={formatMoment(file.updatedAt)} />
        <InfoRow label="Folder" value={`Finder${path.slice(0, path.lastIndexOf("/"))}`} />
        {extra}
      </InfoList>
      {isMedia && <MediaContextPanel file={file} source={source} />}
      {hasConflict && node && (
        <ConflictsPanel
          source={source}
          file={file}
          nodeId={node.nodeId}
          canResolve={canRestore}
          onResolved={onNotice}
        />
      )}
      {pending && (
        <output className="text-sm text-fg-secondary">
          Waiting for its upload to finish; it can be downloaded once it does.
        </output>
      )}
      {history ??
        ((!directory || skill) && (
          <FileVersionList
            source={source}
            path={skill ? joinPath(path, skillManifestName) : path}
            canRestore={canRestore}
          />
        ))}
    </div>
  );
}

const megapixels = new Intl.NumberFormat(undefined, {
  minimumFractionDigits: 1,
  maximumFractionDigits: 1,
});
