import {
  type Browse,
  filesPaneKey,
  type HomePanelSearch,
  mostPanes,
  parseBrowseView,
} from "./home-search.ts";

// What people do to the side panel, as changes of the address. What goes is named, without a value.

export function withFileTab({ files = [] }: HomePanelSearch, key: string): HomePanelSearch {
  return {
    files: files.includes(key) ? files : [...files, key].slice(-mostPanes),
    file: key,
    side: "open",
  };
}

export function withFinder({ files = [], browse }: HomePanelSearch, next?: Browse): HomePanelSearch {
  const others = files.filter((key) => key !== filesPaneKey);
  return {
    files: files.includes(filesPaneKey) ? files : [filesPaneKey, ...others].slice(0, mostPanes),
    file: filesPaneKey,
    side: "open",
    browse: parseBrowseView(next ?? browse),
  };
}

export function withoutTab({ files = [], file }: HomePanelSearch, key: string): HomePanelSearch {
  const left = files.filter((other) => other !== key);
  if (left.length === 0) return { files: undefined, file: undefined, side: undefined, wide: undefined };
  return { files: left, file: file === key || file === undefined ? left.at(-1) : file };
}

/** Tabs that the order doesn't name stand after the others. */
export function withTabOrder({ files = [] }: HomePanelSearch, order: readonly string[]): HomePanelSearch {
  const named = order.filter((key) => files.includes(key));
  return { files: [...named, ...files.filter((key) => !named.includes(key))] };
}

/** Two tabs may turn out to be the same file. */
export function withRenamedTabs(
  { files = [], file }: HomePanelSearch,
  rename: (key: string) => string,
): HomePanelSearch {
  return { files: [...new Set(files.map(rename))], file: file && rename(file) };
}

export const closedPanel: HomePanelSearch = { side: undefined, wide: undefined };
