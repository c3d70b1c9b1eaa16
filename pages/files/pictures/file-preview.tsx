import { type ReactNode, useMemo, useRef } from "react";
import { isPagedDocumentName } from "~/pages/repositories/document-kinds.ts";
import { type FileEntry, rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { FileKindIcon } from "~/pages/repositories/kinds/file-kind-icon.tsx";
import { FolderGlyph } from "~/pages/repositories/kinds/folder-glyph.tsx";
import { thumbhashDataUrl } from "~/pages/repositories/thumbhash.ts";
import { thumbnailContentId } from "~/pages/repositories/thumbnail-query.ts";
import { useThumbnail } from "~/pages/repositories/use-thumbnail.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";
import { LayeredPicture } from "./layered-picture.tsx";
import { hasLoaded } from "./picture-loads.ts";
import { useLocalPicture } from "./use-local-picture.ts";

interface FilePreviewProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  /** Whole in its place, filling it, or whole in a frame of its own shape. */
  readonly fit?: "contain" | "cover" | "inset";
  /** Written into the picture. */
  readonly label?: string | undefined;
  readonly className?: string;
}

/** A file as a picture; its kind, drawn, when it has none. */
export function FilePreview({ fit = "contain", ...props }: FilePreviewProps) {
  const { file, label } = props;
  return (
    <FilePicture {...props} fit={fit}>
      {fit === "cover" ? (
        <span className="grid size-full place-items-center bg-fill text-fg-secondary">
          <FileKindIcon entry={file} className="size-5 max-h-1/2" />
        </span>
      ) : (
        <DrawnKind file={file} label={label} />
      )}
    </FilePicture>
  );
}

interface FileMarkProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  readonly className?: string;
}

/** The small picture beside a name. */
export function FileMark({ file, repositoryId, className = "size-5" }: FileMarkProps) {
  return (
    <FilePicture
      file={file}
      repositoryId={repositoryId}
      fit="inset"
      className={cn("shrink-0 text-fg-secondary", className)}
    >
      <FileKindIcon entry={file} className="size-4" />
    </FilePicture>
  );
}

interface FilePictureProps extends FilePreviewProps {
  readonly fit: NonNullable<FilePreviewProps["fit"]>;
  /** Stands in for a picture. */
  readonly children: ReactNode;
}

function FilePicture({ file, repositoryId, fit, label, className, children }: FilePictureProps) {
  const place = useRef<HTMLSpanElement>(null);
  const isNear = useVisibleOnce(place);
  const { local, placeholder, thumbnail, width, height } = useFilePicture(file, repositoryId);
  const hasSize = width > 0 && height > 0;
  const hasFrame = fit === "inset" && hasSize;
  const picture = (
    <LayeredPicture
      local={local}
      placeholder={placeholder}
      thumbnail={thumbnail && (isNear || hasLoaded(thumbnail)) ? thumbnail : undefined}
      // The blurred beginning has only about the file's shape, and would leave gaps in its frame.
      whole={fit !== "cover" && !hasFrame}
      className={cn("size-full", fit !== "cover" && "bg-transparent")}
    />
  );
  return (
    <span
      ref={place}
      className={cn(
        "grid grid-rows-1 place-items-center overflow-hidden",
        fit === "cover" ? "shrink-0 rounded-lg" : "aspect-square",
        className,
      )}
    >
      {!(local?.url || placeholder || thumbnail) ? (
        children
      ) : hasFrame ? (
        <span
          style={{ aspectRatio: `${width} / ${height}` }}
          className={cn(
            "relative overflow-hidden",
            width >= height ? "w-full" : "h-full",
            isPagedDocumentName(file.name) ? "rounded-[min(2px,6%)]" : "rounded-[min(8px,12%)]",
          )}
        >
          {picture}
          <span aria-hidden className="absolute inset-0 rounded-[inherit] shadow-ui-media-edge" />
          {label && <PictureLabel>{label}</PictureLabel>}
        </span>
      ) : (
        picture
      )}
    </span>
  );
}

function PictureLabel({ children }: { readonly children: string }) {
  return (
    <span className="absolute start-1 bottom-1 z-1 max-w-[calc(100%-8px)] truncate rounded-sm bg-raised px-1.5 text-xs shadow-ui-card">
      {children}
    </span>
  );
}

const lineWidths = ["w-full", "w-4/5", "w-full", "w-3/5"];

function DrawnKind({ file, label }: Pick<FilePreviewProps, "file" | "label">) {
  const { name, directory, kit, skill } = file;
  if (directory)
    return (
      <span className="relative grid w-4/5 place-items-center">
        <FolderGlyph className="w-full" />
        {(kit || skill) && (
          // The icon leaves room for a label.
          <span className={cn("absolute text-fg-secondary", label ? "pt-[2%]" : "pt-[12%]")}>
            <FileKindIcon entry={file} className="size-8" />
          </span>
        )}
        {label && <PictureLabel>{label}</PictureLabel>}
      </span>
    );
  return (
    <span className="flex aspect-3/4 h-[88%] flex-col items-center justify-between rounded-lg bg-card p-[9%] text-fg-tertiary shadow-ui-card">
      <span aria-hidden className="grid w-full gap-1">
        {lineWidths.map((width, index) => (
          // oxlint-disable-next-line react/no-array-index-key -- the lines never change
          <span key={index} className={cn("h-0.5 rounded-full bg-line-subtle", width)} />
        ))}
      </span>
      <FileKindIcon entry={file} className="size-8" />
      <span className="text-xs font-medium">{extensionLabel(name)}</span>
    </span>
  );
}

function useFilePicture(file: FileEntry, repositoryId: string) {
  const { workspaceId, path, content, kit } = file;
  const { data } = useThumbnail({ workspaceId, repoId: repositoryId }, thumbnailContentId(file));
  const admissionId = rawEntryOf(file)?.selection?.admissionId ?? "";
  const local = useLocalPicture({ admissionId, repositoryId, path });
  const [width, height] = [
    [content?.imageWidth, content?.imageHeight],
    [data?.width, data?.height],
    [local?.width, local?.height],
  ].find(([known]) => known) ?? [0, 0];
  const hash = [content?.thumbhash, kit?.coverThumbhash, data?.thumbhash].find((one) => one?.length);
  const placeholder = useMemo(() => thumbhashDataUrl(hash) ?? "", [hash]);
  return { local, width: width ?? 0, height: height ?? 0, placeholder, thumbnail: data?.url || undefined };
}

function extensionLabel(name: string): string {
  const dot = name.lastIndexOf(".");
  return dot < 0 ? "FILE" : name.slice(dot + 1, dot + 6).toUpperCase();
}
