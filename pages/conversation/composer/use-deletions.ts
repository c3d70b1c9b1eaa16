import { useEffect, useState } from "react";
import { onFilesMoved } from "~/pages/repositories/files-moved.ts";
import { isUnder } from "~/pages/repositories/moves.ts";

interface Deletions {
  /** Whether a file is gone, alone or with a folder around it. */
  readonly include: (path: string) => boolean;
  /** Something lies at these paths again. */
  readonly forget: (paths: readonly string[]) => void;
}

/** What anybody has deleted from a repository since this was shown. */
export function useDeletions(repositoryId: string): Deletions {
  const [deleted, setDeleted] = useState<readonly string[]>([]);
  useEffect(
    () =>
      onFilesMoved(({ repoId }, moved) => {
        const paths = moved.flatMap(({ from, to }) => (to === undefined ? [from] : []));
        if (repoId === repositoryId && paths.length > 0) setDeleted((all) => [...all, ...paths]);
      }),
    [repositoryId],
  );
  return {
    include: (path) => deleted.some((one) => isUnder(path, one)),
    forget: (paths) => setDeleted((all) => all.filter((one) => !paths.some((path) => isUnder(path, one)))),
  };
}
