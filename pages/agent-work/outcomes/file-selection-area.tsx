import { type ComponentProps, createContext, type MouseEvent, useMemo, useState } from "react";
import { emptySelection, type FileSelection } from "~/pages/files/finder/selection.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import type { FileStack } from "./file-stack-preview.tsx";

const FileStackPreview = loadedLater(async () => (await import("./file-stack-preview.tsx")).FileStackPreview);

interface FileSelectionValue {
  readonly repositoryId: string;
  readonly selection: FileSelection;
  readonly setSelection: (change: (selection: FileSelection) => FileSelection) => void;
  /** What several files show under the pointer while they are dragged. */
  readonly setStack: (stack: FileStack | undefined) => void;
}

/** What is selected among the files of the messages around; nothing outside of such an area. */
export const FileSelectionContext = createContext<FileSelectionValue | undefined>(undefined);

interface FileSelectionAreaProps extends ComponentProps<"div"> {
  readonly repositoryId: string;
}

/** Lets several files of its messages be selected, to be dragged or saved together. */
export function FileSelectionArea({ repositoryId, children, ...box }: FileSelectionAreaProps) {
  const [selection, setSelection] = useState(emptySelection);
  const [stack, setStack] = useState<FileStack>();
  const value = useMemo(
    () => ({ repositoryId, selection, setSelection, setStack }),
    [repositoryId, selection],
  );
  return (
    <div
      role="presentation"
      {...box}
      onMouseDown={(event) => {
        if (selection.ids.size > 0 && isPlainPress(event)) setSelection(emptySelection);
      }}
    >
      <FileSelectionContext value={value}>{children}</FileSelectionContext>
      {stack && <FileStackPreview repositoryId={repositoryId} stack={stack} />}
    </div>
  );
}

/** Not on a file or a control, nor on the scrollbar. */
function isPlainPress({ button, target, currentTarget, nativeEvent }: MouseEvent): boolean {
  if (button !== 0 || (target as Element).closest("[data-file-id], a, button, input, [role=menu]"))
    return false;
  return target !== currentTarget || nativeEvent.offsetX < currentTarget.clientWidth;
}
