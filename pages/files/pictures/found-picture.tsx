import { useQuery } from "@tanstack/react-query";
import { cn } from "~/pages/ui/class-names.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { FileKindIcon } from "../client/kinds/file-kind-icon.tsx";
import { thumbnailQuery } from "../client/thumbnail-query.ts";

interface FoundPictureProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  readonly className: string;
}

/** The picture of a file of which only its path and content are known, or else its kind. */
export function FoundPicture({ file, repositoryId, className }: FoundPictureProps) {
  const isPictured = /^(?:image|video)\//.test(file.content?.mimeType ?? "");
  const { data } = useQuery(
    thumbnailQuery(
      { workspaceId: file.workspaceId, repoId: repositoryId },
      isPictured ? (file.content?.id ?? "") : "",
    ),
  );
  return (
    <span
      className={cn(
        "grid shrink-0 place-items-center overflow-hidden rounded-lg bg-fill text-fg-secondary",
        className,
      )}
    >
      {data?.url ? (
        <img src={data.url} alt="" draggable={false} className="size-full object-cover" />
      ) : (
        <FileKindIcon entry={file} className="size-4" />
      )}
    </span>
  );
}
