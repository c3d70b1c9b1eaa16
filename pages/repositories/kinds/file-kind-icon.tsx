/*
 * Picks the icon for a file entry. Both exports go through the same choice of kind, one giving a
 * finished element and the other the component itself, for callers that render it their own way.
 * The order of the tests decides, as the first that fits wins.
 */
import {
  ArchiveFileIcon,
  AudioIcon,
  CodeFileIcon,
  DeckFileIcon,
  DocumentIcon,
  FolderIcon,
  ImageFileIcon,
  KitIcon,
  ModelIcon,
  PlainFileIcon,
  SheetFileIcon,
  SkillIcon,
  VideoFileIcon,
} from "~/pages/ui/icons.tsx";
import { officeDocKind } from "../document-kinds.ts";
import type { FileEntry } from "../file-entry.ts";

const icons = {
  kit: KitIcon,
  skill: SkillIcon,
  folder: FolderIcon,
  deck: DeckFileIcon,
  document: DocumentIcon,
  sheet: SheetFileIcon,
  image: ImageFileIcon,
  video: VideoFileIcon,
  audio: AudioIcon,
  zip: ArchiveFileIcon,
  model: ModelIcon,
  code: CodeFileIcon,
  text: DocumentIcon,
  file: PlainFileIcon,
} as const;

type ShownFile = Pick<FileEntry, "name" | "directory" | "content" | "kit" | "skill">;

interface FileKindIconProps {
  readonly entry: ShownFile;
  readonly className?: string;
}

export function FileKindIcon({ entry, className = "size-5" }: FileKindIconProps) {
  const Icon = icons[shownKindOf(entry)];
  return <Icon aria-hidden className={className} />;
}

export function fileKindIconOf(entry: ShownFile): (typeof icons)[keyof typeof icons] {
  return icons[shownKindOf(entry)];
}

function shownKindOf({ name, directory, content, kit, skill }: ShownFile): keyof typeof icons {
  // Kits and skills come before folders, since an entry that is also a directory would otherwise
  // show as a plain one.
  if (kit) return "kit";
  if (skill) return "skill";
  if (directory) return "folder";
  // The name outranks the reported type here.
  const office = officeDocKind(name);
  if (office) return office;
  const type = content?.mimeType ?? "";
  if (type.startsWith("image/")) return "image";
  if (type.startsWith("video/")) return "video";
  if (type.startsWith("audio/")) return "audio";
  if (type === "application/zip") return "zip";
  // A name such as "Cup.BLEND" is enough, unless an earlier test has claimed the type.
  if (type.startsWith("model/") || /\.blend$/i.test(name)) return "model";
  // Has to precede the test for text, or "text/javascript" would show as a document.
  if (/json|javascript/.test(type)) return "code";
  return type.startsWith("text/") ? "text" : "file";
}
