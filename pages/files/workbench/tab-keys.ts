import { filesPaneKey, parseRepoPathKey } from "~/pages/conversation/screens/home-search.ts";
import { baseName } from "../client/path-names.ts";

export function isFileTab(key: string): boolean {
  return parseRepoPathKey(key).path.startsWith("/");
}

export function tabLabel(key: string): string {
  return key === filesPaneKey ? "Finder" : baseName(parseRepoPathKey(key).path);
}
