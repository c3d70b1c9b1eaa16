import { useQuery } from "@tanstack/react-query";
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { mimeTypeFromName } from "~/pages/base/mime-types.ts";
import { baseName } from "~/pages/files/client/path-names.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { fileKindLabel } from "~/pages/files/kinds/kind-label.ts";
import { officeDocKind } from "~/pages/files/client/document-kinds.ts";
import { formatSizeDecimal } from "~/pages/files/kinds/size.ts";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { countOf } from "~/pages/ui/format.ts";
import {
  AudioIcon,
  DeckFileIcon,
  DocumentIcon,
  iconSize,
  ImageFileIcon,
  ModelIcon,
  PlainFileIcon,
  SheetFileIcon,
  VideoFileIcon,
} from "~/pages/ui/icons.tsx";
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
  const name = baseName(path);
  const mimeType = mimeTypeFromName(name);
  return (
    <WorkResultReference
      thumb={
        thumbnail?.url ? <img src={thumbnail.url} alt="" /> : <FileIcon name={name} mimeType={mimeType} />
      }
      title={output.title || output.path}
      facts={[
        fileKindLabel({ name, content: { mimeType } }),
        thumbnail && thumbnail.pages > 0 && pageCountLabel(name, thumbnail.pages),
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

const icons = {
  deck: DeckFileIcon,
  document: DocumentIcon,
  sheet: SheetFileIcon,
  image: ImageFileIcon,
  video: VideoFileIcon,
  audio: AudioIcon,
  model: ModelIcon,
  text: DocumentIcon,
  file: PlainFileIcon,
} as const;

function FileIcon({ name, mimeType }: { readonly name: string; readonly mimeType: string }) {
  const Icon = icons[officeDocKind(name) ?? iconKind(mimeType)];
  return <Icon size={iconSize.lg} />;
}

function iconKind(mimeType: string): keyof typeof icons {
  const [family] = mimeType.split("/", 1);
  if (mimeType === "application/pdf") return "document";
  return family && Object.hasOwn(icons, family) ? (family as keyof typeof icons) : "file";
}
