import { previewableFilePattern } from "~/pages/base/media-kinds.ts";

/** A piece of code in the agent's text that names a file, rather than a fraction, an address or real code. */
export function looksLikePath(text: string): boolean {
  if (/[\s()<>"'`]/.test(text) || /^[a-z][a-z\d+.-]*:/i.test(text)) return false;
  return (text.includes("/") && !/^\d/.test(text)) || previewableFilePattern.test(text);
}
