import { useSyncExternalStore } from "react";
import {
  findLocalPicture,
  getLocalPicture,
  type LocalPicture,
  subscribeLocalPictures,
} from "./local-pictures.ts";

type Query = string | Parameters<typeof findLocalPicture>[0];

/** A picture by its id, or by where its file lies now. */
export function useLocalPicture(query: Query): LocalPicture | undefined {
  return useSyncExternalStore(subscribeLocalPictures, () =>
    typeof query === "string" ? getLocalPicture(query) : findLocalPicture(query),
  );
}
