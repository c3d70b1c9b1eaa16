import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useLayoutEffect } from "react";
import { isNotFound } from "~/pages/api/errors.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { kitOfPath } from "~/pages/repositories/kinds/kit-paths.ts";
import { isUnder } from "~/pages/repositories/moved-paths.ts";
import { fetchFileEntry } from "~/pages/repositories/nodes.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import type { Finder } from "./finder-context.ts";
import { noSearch } from "./finder-state.ts";

export const goneText = "That file was moved or deleted.";

/**
 * Brings what the address names into view, in the folder on screen or wherever else it is. The folder itself may be named,
 * by whoever wants to see all that is in it.
 */
export function useNamedFile(path: string, finder: Finder, onTaken: () => void): void {
  const { shown, state, view, change, bring, open, tell } = finder;
  const { source, loaded, isLoading, isFetching } = shown;
  const { folder } = state;
  const cache = useQueryClient();
  const isHere = useIsHere();
  // Whoever is led somewhere wants to see what is there, not what they searched for before.
  const endSearch = useEffectEvent(() => change({ type: "search", search: noSearch }));
  useLayoutEffect(() => {
    if (path) endSearch();
  }, [path]);

  // Kits are shown as one thing, so what lies in one is shown by it, unless it is open as a folder.
  const kit = kitOfPath(path)?.kit;
  const item = kit === undefined || isUnder(folder, kit) ? path : kit;
  const listed = loaded.find((file) => file.path === item);
  const show = useEffectEvent(async () => {
    onTaken();
    if (listed) bring([listed]);
    if (listed || !source || path === folder) return;
    try {
      const file = await fetchFileEntry(source, item);
      if (!isHere.current) return;
      const isListable = parentPath(file.path) === folder && (view.hidden || !file.name.startsWith("."));
      if (isListable) {
        // The listing of a long folder hasn't come to it yet.
        filesKeeper(cache, source.repository).listed(rawEntryOf(file)!);
        bring([file]);
      } else open({ id: file.id, file }, false);
    } catch (error) {
      if (isHere.current) tell(isNotFound(error) ? goneText : errorText(error));
    }
  });
  const due = listed || (!isLoading && !isFetching) ? path : "";
  useEffect(() => {
    if (due) void show();
  }, [due]);
}
