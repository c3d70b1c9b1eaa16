/** The three spellings of a path that agents use, as one: with one leading slash and no "workspace". */
export function normalizeWorkspacePath(path: string): string {
  return `/${withoutSlash(path).replace(/^workspace\//, "")}`;
}

/** A path as messages and the agent's tools name it. */
export function withoutSlash(path: string): string {
  return path.replace(/^\//, "");
}

/** A path as the files of a repository are listed. */
export function withSlash(path: string): string {
  return `/${withoutSlash(path)}`;
}
