import { normalizeWorkspacePath } from "./workspace-path.ts";

/** The workspace path that a relative link in a text stands for. */
export function pathFromLink(href: string): string | undefined {
  const [path = ""] = href.split(/[?#]/, 1);
  try {
    return normalizeWorkspacePath(decodeURIComponent(path));
  } catch {
    return undefined;
  }
}
