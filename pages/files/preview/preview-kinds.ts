import { patternOf } from "~/pages/base/file-types.ts";
import { isSvgPath } from "~/pages/base/media-kinds.ts";
import { officeDocKind } from "~/pages/repositories/document-kinds.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { codeLanguageOfName } from "../code/code-language.ts";

type Named = Pick<FileEntry, "name" | "content">;

const editablePattern = patternOf("edited");
const plainText = /\.(?:txt|csv|tsv|log|env|ini|conf|xml)$/i;

/** A picture, a video or a sound. */
export function isMedia({ name, content }: Named): boolean {
  return /^(?:image|video|audio)\//.test(content?.mimeType ?? "") && !isSvgPath(name);
}

export function isPdf({ content }: Named): boolean {
  return content?.mimeType === "application/pdf";
}

export function isModel({ content }: Named): boolean {
  return content?.mimeType === "model/gltf-binary";
}

/** A document that the service turns into something that can be shown. */
export function isOfficeFile({ name }: Named): boolean {
  return officeDocKind(name) !== undefined;
}

export function isText({ name, content }: Named): boolean {
  return (
    content?.mimeType.startsWith("text/") === true ||
    plainText.test(name) ||
    codeLanguageOfName(name) !== undefined
  );
}

/** Texts that people may change in place. */
export function isEditableText(name: string): boolean {
  return editablePattern.test(name);
}

export function isMarkdownName(name: string): boolean {
  return /\.md$/i.test(name);
}
