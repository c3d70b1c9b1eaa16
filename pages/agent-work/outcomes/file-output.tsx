import { useQuery } from "@tanstack/react-query";
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { placeholderFileEntry } from "~/pages/files/client/file-entry.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { FileKindIcon } from "~/pages/files/client/kinds/file-kind-icon.tsx";
import { fileKindLabel } from "~/pages/files/client/kinds/kind-label.ts";
import { officeDocKind } from "~/pages/files/client/document-kinds.ts";
import { formatSizeDecimal } from "~/pages/files/client/kinds/size.ts";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { outputFileQuery } from "./output-file.ts";
import type { TaskOutput } from "./output-kinds.ts";

interface FileOutputProps {
  readonly workspaceId: string;
  readonly output: TaskOutput;
  /** What the service tells of the file. */
  readonly stored: PresentedFile | undefined;
  readonly onOpen?: ((path: string, element: HTMLElement) => void) | undefined;
}

/** One file that a task made. */
export function FileOutput({ workspaceId, output, stored, onOpen }: FileOutputProps) {
  const path = normalizeWorkspacePath(output.path);
  const { data: file } = useQuery(outputFileQuery(workspaceId, stored));
  const thumbnail = file?.thumbnail;
  const entry = placeholderFileEntry(workspaceId, path);
  return (
    <WorkResultReference
      thumb={thumbnail?.url ? <img src={thumbnail.url} alt="" /> : <FileKindIcon entry={entry} />}
      title={output.title || output.path}
      facts={[
        fileKindLabel(entry),
        thumbnail && thumbnail.pages > 0 && pageCountLabel(entry.name, thumbnail.pages),
        file && formatSizeDecimal(file.entry.content?.sizeBytes),
      ]}
      body
      disabled={!onOpen}
      onClick={({ currentTarget }) => onOpen?.(path, currentTarget)}
    />
  );
}

function pageCountLabel(name: string, count: number): string {
  return countOf(count, officeDocKind(name) === "deck" ? "slide" : "page");
}
