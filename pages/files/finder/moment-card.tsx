import type { MediaMoment } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { momentRange } from "~/pages/repositories/kinds/moment-range.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { FilePreview } from "../pictures/file-preview.tsx";

interface MomentCardProps {
  readonly workspaceId: string;
  readonly moment: MediaMoment;
  /** Where the file lies. */
  readonly detail: string;
  readonly onOpen: () => void;
}

export function MomentCard({ workspaceId, moment, detail, onOpen }: MomentCardProps) {
  const { path, contentId, repositoryId, description } = moment;
  const range = momentRange(moment);
  return (
    <button
      type="button"
      onClick={onOpen}
      className="film flex flex-col gap-2 rounded-xl p-2 text-start over:film-state-hover"
    >
      <span className="relative block w-full">
        <FilePreview
          file={placeholderFileEntry(workspaceId, path, contentId)}
          repositoryId={repositoryId}
          fit="cover"
          className="aspect-video w-full"
        />
        {range && (
          <span className="absolute end-1.5 bottom-1.5 rounded-sm bg-media-scrim px-1.5 text-xs text-on-media tabular-nums">
            {range}
          </span>
        )}
      </span>
      <span className="w-full px-1">
        <span className="block truncate text-row-title">{shownNameOf(path)}</span>
        <span className="line-clamp-3 text-xs text-fg-secondary">{description}</span>
        <span className="block truncate text-meta">{detail}</span>
      </span>
    </button>
  );
}
