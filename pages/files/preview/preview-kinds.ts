import type { FileEntry } from "../client/file-entry.ts";

type PreviewKind = "picture" | "video" | "audio" | "markdown" | "text" | "none";

const textName =
  /\.(?:txt|csv|tsv|log|env|ini|conf|xml|json|ya?ml|toml|css|m?js|jsx|tsx?|py|go|rs|rb|java|c|h|cpp|swift|sh|sql|srt|vtt)$/i;

/** How a file can be looked at. */
export function previewKindOf({ name, content }: Pick<FileEntry, "name" | "content">): PreviewKind {
  const type = content?.mimeType ?? "";
  if (type.startsWith("image/")) return "picture";
  if (type.startsWith("video/")) return "video";
  if (type.startsWith("audio/")) return "audio";
  if (/\.md$/i.test(name)) return "markdown";
  return type.startsWith("text/") || textName.test(name) ? "text" : "none";
}
