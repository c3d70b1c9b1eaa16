import { filesPaneKey, parseRepoPathKey } from "~/pages/conversation/screens/home-search.ts";
import type { Move } from "../client/moves.ts";
import { baseName } from "../client/path-names.ts";

export function isFileTab(key: string): boolean {
  return parseRepoPathKey(key).path.startsWith("/");
}

/** A kit goes by its name without the ending that makes a folder one. */
export function tabLabel(key: string): string {
  return key === filesPaneKey ? "Finder" : baseName(parseRepoPathKey(key).path).replace(/\.kit$/i, "");
}

/** Where the tabs of moved files, and of those in moved folders, lead now. */
export function movedKeys(moves: readonly Move[], keyOf: (path: string) => string): (key: string) => string {
  const keys = moves.map(({ from, to }) => [keyOf(from), keyOf(to)] as const);
  return (key) => {
    const moved = keys.find(([from]) => key === from || key.startsWith(`${from}/`));
    return moved ? moved[1] + key.slice(moved[0].length) : key;
  };
}
