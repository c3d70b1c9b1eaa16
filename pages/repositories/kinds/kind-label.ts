/*
 * Names a file's kind for people. Kits come first, then directories, then office documents by
 * name, and only then the MIME type, with "File" for whatever is left or has no content.
 */
import { officeDocKind } from "../document-kinds.ts";
import { kitKindLabel } from "./kit-kinds.ts";

interface LabelledFile {
  readonly name: string;
  readonly content?: { readonly mimeType: string } | undefined;
  readonly directory?: boolean;
  readonly kit?: { readonly kind: string } | undefined;
  readonly skill?: boolean;
}

const officeLabels = { deck: "Presentation", document: "Document", sheet: "Spreadsheet" } as const;

/** What a file is, in a word or two. */
export function fileKindLabel({ name, content, directory, kit, skill }: LabelledFile): string {
  if (kit) return kitKindLabel(kit.kind);
  // The skill flag counts for directories only.
  if (directory) return skill ? "Skill" : "Folder";
  const office = officeDocKind(name);
  if (office) return officeLabels[office];
  const type = content?.mimeType ?? "";
  // The subtype becomes the label: "image/png" reads "PNG image".
  if (type.startsWith("image/")) return `${type.slice("image/".length).toUpperCase()} image`;
  if (type.startsWith("video/")) return "Video";
  if (type.startsWith("audio/")) return "Audio";
  if (type === "application/pdf") return "PDF document";
  if (type === "application/zip") return "ZIP archive";
  return type.startsWith("text/") ? "Text document" : "File";
}
