import { isTreePath } from "../protocol/tree-path.ts";

/** The folder whose files a page may read; empty for a page at the very top, which may read none. */
export function uiScopeFolder(pagePath: string): string {
  const folders = withoutWorkspace(pagePath).split("/").slice(0, -1);
  return (folders.at(-1) === "ui" ? folders.slice(0, -1) : folders).join("/");
}

export function isInUiScope(pagePath: string, path: string): boolean {
  const folder = uiScopeFolder(pagePath);
  return folder !== "" && isTreePath(path) && withoutWorkspace(path).startsWith(`${folder}/`);
}

export function scopeRefusalText(pagePath: string): string {
  const folder = uiScopeFolder(pagePath);
  return folder ? `it reads only files in ${folder}/` : "a UI at the root of the tree reads no files";
}

function withoutWorkspace(path: string): string {
  return path.replace(/^\/?(?:workspace\/)?/, "");
}
