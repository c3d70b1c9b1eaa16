import { useCallback } from "react";
import { hasUnsavedEdit, unsavedEditKey } from "~/pages/files/client/unsaved-edits.ts";
import { usePersonalRepositoryId } from "../data/personal-repository.ts";
import { parseRepoPathKey } from "./home-search.ts";
import type { TabTest } from "./side-panel.ts";

/** Tells whether the file in a tab has edits that nobody has saved. */
export function useUnsavedTabs(workspaceId: string): TabTest {
  const own = usePersonalRepositoryId(workspaceId);
  return useCallback(
    (key) => {
      const { space, path } = parseRepoPathKey(key);
      return hasUnsavedEdit(unsavedEditKey(space ?? own, path));
    },
    [own],
  );
}
