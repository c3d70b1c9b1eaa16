import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { FileMenuItems } from "./file-menu.tsx";
import { useFinder, useFinderNow } from "./finder-context.ts";

interface FinderFileMenuProps {
  readonly file: FileEntry;
  /** What the commands apply to; without it, also to all that are selected with the file. */
  readonly paths?: readonly string[];
}

/** What can be done with a file of the Finder. */
export function FinderFileMenu({ file, paths }: FinderFileMenuProps) {
  const source = useFinder(({ shown }) => shown.source);
  const isBusy = useFinder((finder) => finder.isBusy || finder.saves.isPreparing);
  const allows = useFinder((finder) => finder.allows);
  const now = useFinderNow();
  const targets = paths ?? now().targetsOf(file);
  return (
    <FileMenuItems
      file={file}
      paths={targets}
      source={source}
      busy={isBusy}
      allows={(action) => allows(action, targets, file)}
      onOpen={() => now().open({ id: file.id, file }, false)}
      onDownload={() => now().saves.save(file, targets)}
      onAction={(action) => now().act(action, targets, file)}
    />
  );
}
