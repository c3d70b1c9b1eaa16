import type { PresentedFile, Session, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isMotionPath, mediaKindOfPath } from "~/pages/base/media-kinds.ts";
import { withoutSlash } from "~/pages/base/workspace-path.ts";
import type { NamedFile } from "~/pages/message-editor/mention-menu-items.ts";

const kinds = { image: "Image", video: "Video", file: "File" } as const;

/** What the agent and its tasks have shown in a chat, the newest first, for who wants to name it in a message. */
export function namedFiles(view: View | undefined, tree: readonly Session[]): readonly NamedFile[] {
  const pages = (view?.presentedUis ?? []).map(({ path, title }): NamedFile => {
    const isMotion = isMotionPath(path);
    const own = isMotion ? path.split("/").at(-2) : title;
    return { path, title: own ?? "", meta: isMotion ? "Motion" : "Page" };
  });
  const files = [...(view?.presented ?? []), ...tree.flatMap(({ turn }) => turn?.presented ?? [])]
    .filter(({ published, replaced }) => published && !replaced)
    .map(namedFile);
  const byPath = new Map<string, NamedFile>();
  for (const file of [...pages, ...files]) {
    const path = withoutSlash(file.path);
    if (/^apps\/[^/]+\//.test(path)) continue;
    // Taken out first, so that a file that was named again moves to the end, among the newest.
    byPath.delete(path);
    byPath.set(path, { ...file, path, title: file.title || (path.split("/").at(-1) ?? path) });
  }
  return [...byPath.values()].toReversed();
}

function namedFile({ path, title, preview }: PresentedFile): NamedFile {
  return { path, title, meta: kinds[mediaKindOfPath(path)], poster: preview?.posterPath };
}
