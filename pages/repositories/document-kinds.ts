import { mimeTypeFromName } from "~/pages/base/file-types.ts";

type OfficeKind = "deck" | "document" | "sheet";

const officeKinds: Readonly<Record<string, OfficeKind>> = {
  pptx: "deck",
  key: "deck",
  docx: "document",
  pages: "document",
  xlsx: "sheet",
  numbers: "sheet",
  csv: "sheet",
  tsv: "sheet",
};

export function officeDocKind(name: string): OfficeKind | undefined {
  const extension = name.slice(name.lastIndexOf(".") + 1).toLowerCase();
  return Object.hasOwn(officeKinds, extension) ? officeKinds[extension] : undefined;
}

/** Speaker notes can be read out of these alone. */
export function isPptxName(name: string): boolean {
  return /\.pptx$/i.test(name);
}

/** Whether a file is shown page by page. */
export function isPagedDocumentName(name: string): boolean {
  return mimeTypeFromName(name) === "application/pdf" || officeDocKind(name) !== undefined;
}
