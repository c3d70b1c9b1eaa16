import { localKeys } from "~/pages/base/storage-keys.ts";

/** Forgets every remembered view, whoever's it is. */
export function clearRememberedViews(): void {
  try {
    for (const key of Object.keys(localStorage))
      if (key.startsWith(localKeys.view)) localStorage.removeItem(key);
  } catch {
    // Where nothing can be read, nothing was kept.
  }
}
