/*
 * Draws one kit file as a button with its picture, its path and the manifest's note; opening it is
 * left to the caller.
 */
import type { Ref } from "react";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { FilePreview } from "../pictures/file-preview.tsx";

interface KitAssetCardProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  /** From the kit's folder. */
  readonly path: string;
  /**
   * Undefined when the manifest doesn't list the file; like an empty note, it then takes up no
   * line.
   */
  readonly note: string | undefined;
  readonly onOpen: () => void;
  /**
   * Lets the page put focus back on this card after its file is closed.
   */
  readonly ref: Ref<HTMLButtonElement>;
}

export function KitAssetCard({ file, repositoryId, path, note, onOpen, ref }: KitAssetCardProps) {
  return (
    <button
      ref={ref}
      type="button"
      title={path}
      onClick={onOpen}
      className="film flex size-full min-w-0 cursor-pointer flex-col gap-2 rounded-xl p-3 text-start text-sm over:film-state-hover"
    >
      <FilePreview file={file} repositoryId={repositoryId} fit="inset" className="w-full" />
      <MiddleTruncatedName name={path} />
      {note && <span className="line-clamp-2 text-meta wrap-anywhere">{note}</span>}
    </button>
  );
}
