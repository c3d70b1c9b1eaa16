import { useEffect, useSyncExternalStore } from "react";
import {
  findLocalPicture,
  getLocalPicture,
  type LocalPicture,
  markLocalPictureReplaced,
  subscribeLocalPictures,
  viewLocalPicture,
} from "./local-pictures.ts";

type Query = string | Parameters<typeof findLocalPicture>[0];

/** A picture by its id, or by where its file lies now. */
export function useLocalPicture(query: Query): LocalPicture | undefined {
  return useSyncExternalStore(subscribeLocalPictures, () =>
    typeof query === "string" ? getLocalPicture(query) : findLocalPicture(query),
  );
}

/** Keeps a local picture while it shows, and lets it go once the service's own has taken its place. */
export function useLocalPictureView(local: LocalPicture | undefined, isReplaced: boolean): void {
  const id = local?.id;
  useEffect(() => {
    if (id === undefined) return undefined;
    const leave = viewLocalPicture(id);
    if (!isReplaced) return leave;
    markLocalPictureReplaced(id);
    leave();
    return undefined;
  }, [id, isReplaced]);
}
