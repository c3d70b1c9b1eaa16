import { useEffect, useEffectEvent } from "react";
import { movesOf, onFilesMoved } from "./files-moved.ts";
import type { Move } from "./moved-paths.ts";

/** Hears where files and folders go, whoever moves or renames them. */
export function useFilesMoved(hear: (moves: readonly Move[], repositoryId: string) => void): void {
  const heard = useEffectEvent(hear);
  useEffect(
    () =>
      onFilesMoved(({ repoId }, moved) => {
        const moves = movesOf(moved);
        if (moves.length > 0) heard(moves, repoId);
      }),
    [],
  );
}
