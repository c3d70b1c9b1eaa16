/** The three spellings of a path that agents use, as one: with one leading slash and no "workspace". */
export function normalizeWorkspacePath(path: string): string {
  return `/${path.replace(/^\//, "").replace(/^workspace\//, "")}`;
}
