/*
 * Looks up a path that a settled listing doesn't hold, and reports the entry or an error text to
 * the caller's callbacks. The listing's state decides when there is something to seek; an effect
 * then runs the lookup, and its answer counts only while `isShown` still holds.
 */
import { useEffect, useEffectEvent } from "react";
import { isNotFound } from "~/pages/api/errors.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { kitOfPath } from "~/pages/repositories/kinds/kit-paths.ts";
import { fetchFileEntry } from "~/pages/repositories/nodes.ts";
import type { ShownFolder } from "../listing/use-folder.ts";

interface RevealElsewhere {
  readonly onStart: () => void;
  readonly onFound: (file: FileEntry) => void;
  readonly onMissing: (text: string) => void;
}

/** Finds the file that should show when the folder on screen doesn't list it. */
export function useRevealElsewhere(
  path: string,
  { source, files, isLoading, isFetching }: ShownFolder,
  { onStart, onFound, onMissing }: RevealElsewhere,
): void {
  const isShown = useIsHere();
  const found = useEffectEvent(onFound);
  const missing = useEffectEvent(onMissing);
  const seek = useEffectEvent(async (from: RepositorySource) => {
    onStart();
    try {
      // A file in a kit has no listing of its own: its kit opens instead.
      const file = await fetchFileEntry(from, kitOfPath(path)?.kit ?? path);
      if (isShown.current) found(file);
    } catch (error) {
      if (isShown.current) missing(isNotFound(error) ? "That file was moved or deleted." : errorText(error));
    }
  });
  const isListed = files.some((file) => file.path === path);
  // Holds the source only once loading and fetching are over, since until then the file may still
  // turn up in the listing. A later refetch takes it back to undefined, so a file that is still
  // missing afterwards is sought again.
  const soughtIn = path && !isListed && !isLoading && !isFetching ? source : undefined;
  useEffect(() => {
    if (soughtIn) void seek(soughtIn);
  }, [soughtIn]);
}
