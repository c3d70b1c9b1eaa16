import { useRef } from "react";
import { officeDocKind } from "~/pages/repositories/document-kinds.ts";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { FileKindIcon } from "~/pages/repositories/kinds/file-kind-icon.tsx";
import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";
import { MessageFileMenu } from "./message-file-menu.tsx";
import type { TaskOutput } from "./output-kinds.ts";
import { type OutputPlace, useOutputFile } from "./use-output-file.ts";

interface FileOutputProps {
  readonly place: OutputPlace;
  readonly output: TaskOutput;
  readonly onOpen: ((path: string, element: HTMLElement) => void) | undefined;
}

/** One file that a task made. */
export function FileOutput({ place, output, onOpen }: FileOutputProps) {
  const row = useRef<HTMLButtonElement>(null);
  const made = useOutputFile(place, output, useVisibleOnce(row));
  const { file, isChanged } = made;
  const { path } = made.place;
  const entry = placeholderFileEntry(place.workspaceId, path);
  return (
    <MessageFileMenu {...made.place} open={onOpen && (() => onOpen(path, row.current!))}>
      <WorkResultReference
        ref={row}
        data-output={output.path}
        thumb={file?.thumbnail ? <img src={file.thumbnail} alt="" /> : <FileKindIcon entry={entry} />}
        title={output.title || output.path}
        facts={[
          fileKindLabel(entry),
          file && file.pages > 0 && pageCountLabel(entry.name, file.pages),
          file && formatSizeDecimal(BigInt(file.sizeBytes)),
          file && isChanged && "Updated",
        ]}
        body
        disabled={!onOpen}
        onClick={({ currentTarget }) => onOpen?.(path, currentTarget)}
      />
    </MessageFileMenu>
  );
}

function pageCountLabel(name: string, count: number): string {
  return countOf(count, officeDocKind(name) === "deck" ? "slide" : "page");
}
