import { useCallback, useSyncExternalStore } from "react";
import { createListeners } from "~/pages/base/listeners.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { Tab } from "./side-panel.ts";

/** A page that is drawn beside the chat, or stays drawn there out of sight. */
interface OpenPage {
  /** The version that can be seen; empty while that is one in the making. */
  readonly revisionId: string;
  /** The person has typed something into it that would be lost with it. */
  readonly hasText: boolean;
  readonly giveUpText: () => void;
  /** Shows another version, once the person has agreed to give up what they have typed. */
  readonly choose: (revisionId: string) => void;
}

const pages = new Map<string, OpenPage>();
const readers = createListeners();

/** Tells of a page for as long as it is drawn. Gives what ends this. */
export function noteOpenPage(path: string, page: OpenPage): () => void {
  const key = normalizeWorkspacePath(path);
  pages.set(key, page);
  readers.tell();
  return () => {
    if (pages.get(key) === page) pages.delete(key);
    readers.tell();
  };
}

export function useOpenPage(path: string): OpenPage | undefined {
  const read = useCallback(() => pages.get(normalizeWorkspacePath(path)), [path]);
  return useSyncExternalStore(readers.add, read, read);
}

/** The page in a tab, while it holds text of the person's. */
export function pageWithText(tab: Tab | undefined): OpenPage | undefined {
  const page = tab?.kind === "page" ? pages.get(normalizeWorkspacePath(tab.path)) : undefined;
  return page?.hasText ? page : undefined;
}

/** How many pages hold text. Whoever asks is drawn anew when one begins to, or no longer does. */
export function usePagesWithText(): number {
  return useSyncExternalStore(readers.add, countWithText, countWithText);
}

function countWithText(): number {
  return [...pages.values()].filter(({ hasText }) => hasText).length;
}
