import { type ChangeEvent, useRef } from "react";
import { dataTransferEntries } from "~/pages/base/drag-types.ts";
import { Button } from "~/pages/ui/button.tsx";
import { DropZone } from "~/pages/ui/drop-zone.tsx";
import { iconSize, UploadIcon } from "~/pages/ui/icons.tsx";
import {
  readDroppedSkillFolder,
  readPickedSkillFolder,
  readSkillFile,
  type SkillBundle,
} from "./skill-bundle.ts";

interface SkillDropAreaProps {
  readonly onRead: (read: () => Promise<SkillBundle>) => void;
  readonly onRefuse: (error: string) => void;
}

/** Where one skill is dropped, or chosen from the disk. */
export function SkillDropArea({ onRead, onRefuse }: SkillDropAreaProps) {
  const fileChooser = useRef<HTMLInputElement>(null);
  const folderChooser = useRef<HTMLInputElement>(null);
  const drop = (data: DataTransfer) => {
    const [item, ...others] = dataTransferEntries(data);
    if (!item || others.length) onRefuse("Drop one skill at a time.");
    else
      onRead(() =>
        item instanceof File
          ? readSkillFile(item)
          : readDroppedSkillFolder(item, new AbortController().signal),
      );
  };
  const take = ({ currentTarget }: ChangeEvent<HTMLInputElement>): readonly File[] => {
    const files = [...(currentTarget.files ?? [])];
    // So that choosing the same again is a change, too.
    currentTarget.value = "";
    return files;
  };
  return (
    <DropZone onDrop={drop}>
      <UploadIcon size={iconSize.lg} className="mb-1 text-fg-secondary" />
      <p className="text-row-title">Drop it here</p>
      <p className="text-meta">SKILL.md, a folder with one in it, or a zip of one.</p>
      <div className="mt-3 flex flex-wrap justify-center gap-2">
        <Button variant="secondary" size="sm" onClick={() => fileChooser.current?.click()}>
          Choose a file…
        </Button>
        <Button
          variant="secondary"
          size="sm"
          className="pointer-coarse:hidden"
          onClick={() => folderChooser.current?.click()}
        >
          Choose a folder…
        </Button>
      </div>
      <input
        ref={fileChooser}
        type="file"
        hidden
        accept=".md,.zip,.skill,text/markdown,application/zip"
        onChange={(event) => {
          const [file] = take(event);
          if (file) onRead(() => readSkillFile(file));
        }}
      />
      <input
        ref={folderChooser}
        type="file"
        hidden
        webkitdirectory=""
        onChange={(event) => {
          const files = take(event);
          if (files.length) onRead(() => readPickedSkillFolder(files));
        }}
      />
    </DropZone>
  );
}
