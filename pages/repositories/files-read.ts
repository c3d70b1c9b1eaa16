import type { Query } from "@tanstack/react-query";

/**
 * What a query has read of a repository's files as they are now. By this it is read again once they change; what is read
 * of a past version says nothing, as it stays as it was.
 */
export interface FilesRead {
  readonly repositoryId: string;
  readonly path: string;
  /**
   * The pages of a folder, which take changes in without being read again; one file or folder by itself; or whatever is
   * drawn from a file, or from all that lies in a folder.
   */
  readonly as: "listing" | "entry" | "content";
  /** Names that begin with a dot are in the listing, too. */
  readonly hidden: boolean;
}

/** Goes into the `meta` of a query. */
export function readsFiles(
  repositoryId: string | undefined,
  path: string,
  as: FilesRead["as"],
  hidden = false,
): { readonly files: FilesRead } {
  return { files: { repositoryId: repositoryId ?? "", path, as, hidden } };
}

export function filesReadOf({ meta }: Query): FilesRead | undefined {
  return meta?.["files"] as FilesRead | undefined;
}
