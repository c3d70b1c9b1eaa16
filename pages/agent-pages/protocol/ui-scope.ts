import { isTreePath } from "./tree-path.ts";

/** The folder whose files a page may read; empty for a page at the very top, which may read none. */
export function uiScopeFolder(pagePath: string): string {
  const folders = withoutWorkspace(pagePath).split("/").slice(0, -1);
  return (isInUiFolder(pagePath) ? folders.slice(0, -1) : folders).join("/");
}

/** Where the app finds a file that a page names: in the page's own folder, unless the name begins there already. */
export function pathNamedByPage(pagePath: string, name: string): string {
  const scope = uiScopeFolder(pagePath);
  const plain = name.replace(/^\.\//, "");
  const path = isInUiFolder(pagePath) ? plain.replace(/^\.\.\//, "") : plain;
  return scope === "" || path.startsWith(`${scope}/`) ? path : `${scope}/${path}`;
}

export function isInUiScope(pagePath: string, path: string): boolean {
  const folder = uiScopeFolder(pagePath);
  return folder !== "" && isTreePath(path) && withoutWorkspace(path).startsWith(`${folder}/`);
}

export function scopeRefusalText(pagePath: string): string {
  const folder = uiScopeFolder(pagePath);
  return folder ? `it reads only files in ${folder}/` : "a UI at the root of the tree reads no files";
}

/** The files of an app lie beside the folder that holds its pages. */
function isInUiFolder(pagePath: string): boolean {
  return /(?:^|\/)ui\/[^/]*$/.test(pagePath);
}

function withoutWorkspace(path: string): string {
  return path.replace(/^\/?(?:workspace\/)?/, "");
}
