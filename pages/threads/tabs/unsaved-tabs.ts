import { useCallback } from "react";
import { hasUnsavedEdit, unsavedEditKey } from "~/pages/repositories/unsaved-edits.ts";
import { usePersonalRepositoryId } from "../data/personal-repository.ts";
import { parseRepoPathKey } from "./home-search.ts";
import { findTab, type PanelState, type Tab, tabKey, type TabTest } from "./side-panel.ts";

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

/** Gives every file of a repository that has unsaved edits a tab: an earlier page may have left some. */
export function withUnsavedFiles(
  panel: PanelState,
  repositoryId: string,
  unsaved: ReadonlySet<string>,
  isOwn = false,
): PanelState {
  const start = unsavedEditKey(repositoryId, "");
  const missing = [...unsaved].flatMap((key): readonly Tab[] => {
    const path = key.slice(start.length);
    const tab: Tab = { kind: "file", path, repositoryId: isOwn ? undefined : repositoryId };
    // A panel may change several times before it is drawn. What has moved on since has its tab elsewhere.
    const isMissing = hasUnsavedEdit(key) && !findTab(panel.tabs, tabKey(tab));
    return key.startsWith(start) && isMissing ? [tab] : [];
  });
  return missing.length > 0 ? { ...panel, tabs: [...panel.tabs, ...missing] } : panel;
}
