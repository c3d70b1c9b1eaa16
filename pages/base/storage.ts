/** Guarded access to the page's storage: where it is refused, nothing is stored and nothing fails. */

export type Store = "local" | "session";

export function readStored(store: Store, key: string): string | undefined {
  try {
    return storageOf(store).getItem(key) ?? undefined;
  } catch {
    return undefined;
  }
}

/** Keeps the value, or removes the key when there is none. Tells whether the store took it. */
export function writeStored(store: Store, key: string, value: string | undefined): boolean {
  try {
    if (value === undefined) storageOf(store).removeItem(key);
    else storageOf(store).setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function storedKeys(store: Store): readonly string[] {
  try {
    return Object.keys(storageOf(store));
  } catch {
    return [];
  }
}

/** Removes every key that begins so. */
export function removeStored(store: Store, prefix: string): void {
  for (const key of storedKeys(store)) if (key.startsWith(prefix)) writeStored(store, key, undefined);
}

function storageOf(store: Store): Storage {
  return store === "local" ? window.localStorage : window.sessionStorage;
}
