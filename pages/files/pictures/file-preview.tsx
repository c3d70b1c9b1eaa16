import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { isPagedDocumentName } from "../client/document-kinds.ts";
import { type FileEntry, rawEntryOf } from "../client/file-entry.ts";
import { FileKindIcon } from "../client/kinds/file-kind-icon.tsx";
import { FolderGlyph } from "../client/kinds/folder-glyph.tsx";
import { LayeredPicture } from "./layered-picture.tsx";
import { thumbhashDataUrl } from "../client/thumbhash.ts";
import { thumbnailContentId, thumbnailQuery } from "../client/thumbnail-query.ts";
import { useLocalPicture } from "./use-local-picture.ts";

interface FilePreviewProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  readonly className?: string;
}

/** A file as a picture that lies whole in a square; its kind, drawn, when it has none. */
export function FilePreview({ file, repositoryId, className }: FilePreviewProps) {
  const { name, directory, kit, skill, content } = file;
  const picture = useFilePicture(file, repositoryId);
  const [width, height] = picture.size;
  const hasPicture = picture.local?.url || picture.placeholder || picture.thumbnail;
  return (
    <span className={cn("grid aspect-square place-items-center", className)}>
      {hasPicture ? (
        <span
          style={{ aspectRatio: `${width || 1} / ${height || 1}` }}
          className={cn(
            "relative overflow-hidden rounded-lg",
            width >= height ? "w-full" : "h-full",
            isPagedDocumentName(name) && "rounded-sm",
          )}
        >
          <LayeredPicture
            local={picture.local}
            placeholder={picture.placeholder}
            thumbnail={picture.thumbnail}
            width={width || 1}
            height={height || 1}
          />
          <span aria-hidden className="absolute inset-0 rounded-[inherit] shadow-ui-media-edge" />
        </span>
      ) : directory ? (
        <span className="relative grid w-4/5 place-items-center">
          <FolderGlyph className="w-full" />
          {(kit || skill) && (
            <span className="absolute pt-[12%] text-fg-secondary">
              <FileKindIcon entry={file} className="size-8" />
            </span>
          )}
        </span>
      ) : (
        <span className="flex aspect-3/4 h-[88%] flex-col items-center justify-center gap-3 rounded-lg bg-card text-fg-tertiary shadow-ui-card">
          <FileKindIcon entry={{ name, directory, content }} className="size-8" />
          <span className="text-xs font-medium">{extensionLabel(name)}</span>
        </span>
      )}
    </span>
  );
}

interface FileMarkProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
}

/** The small picture beside a name. */
export function FileMark({ file, repositoryId }: FileMarkProps) {
  return (
    <span className="grid size-5 shrink-0 place-items-center text-fg-secondary">
      {thumbnailContentId(file) ? (
        <SmallPicture file={file} repositoryId={repositoryId} />
      ) : (
        <FileKindIcon entry={file} className="size-4" />
      )}
    </span>
  );
}

function SmallPicture({ file, repositoryId }: FileMarkProps) {
  const { local, placeholder, thumbnail } = useFilePicture(file, repositoryId);
  return (
    <LayeredPicture
      local={local}
      placeholder={placeholder}
      thumbnail={thumbnail}
      width={1}
      height={1}
      className="w-full rounded-sm"
    />
  );
}

function useFilePicture(file: FileEntry, repositoryId: string) {
  const { workspaceId, path, content, kit } = file;
  const { data } = useQuery(thumbnailQuery({ workspaceId, repoId: repositoryId }, thumbnailContentId(file)));
  const admissionId = rawEntryOf(file)?.selection?.admissionId ?? "";
  const local = useLocalPicture({ admissionId, repositoryId, path });
  const [width, height] = content?.imageWidth
    ? [content.imageWidth, content.imageHeight]
    : [local?.width ?? 0, local?.height ?? 0];
  const hash = content?.thumbhash ?? kit?.coverThumbhash;
  const placeholder = useMemo(() => thumbhashDataUrl(hash) ?? "", [hash]);
  return { local, size: [width, height] as const, placeholder, thumbnail: data?.url || undefined };
}

function extensionLabel(name: string): string {
  const dot = name.lastIndexOf(".");
  return dot < 0 ? "FILE" : name.slice(dot + 1, dot + 6).toUpperCase();
}
