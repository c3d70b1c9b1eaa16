import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { FileMenuItems } from "./file-menu.tsx";
import { useFinder } from "./finder-context.ts";

interface FinderFileMenuProps {
  readonly file: FileEntry;
  /** What the commands apply to; without it, also to all that are selected with the file. */
  readonly paths?: readonly string[];
}

/** What can be done with a file of the Finder. */
export function FinderFileMenu({ file, paths }: FinderFileMenuProps) {
  const finder = useFinder((whole) => whole);
  const { shown, saves } = finder;
  const targets = paths ?? finder.targetsOf(file);
  return (
    <FileMenuItems
      file={file}
      paths={targets}
      source={shown.source}
      busy={finder.isBusy || saves.isPreparing}
      canManage={finder.canManage(file)}
      onOpen={() => finder.open({ id: file.id, file }, false)}
      onDownload={() => saves.save(file, targets)}
      onAction={(action) => finder.act(action, targets)}
    />
  );
}
