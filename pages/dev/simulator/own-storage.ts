/** Every key is a property, as it is in the browser's own. */
const methods = {
  getItem(this: Record<string, string>, key: string) {
    return Object.hasOwn(this, key) ? this[key] : null;
  },
  setItem(this: Record<string, string>, key: string, value: string) {
    this[key] = value;
  },
  removeItem(this: Record<string, string>, key: string) {
    delete this[key];
  },
};

/**
 * Gives the page a storage that is empty and goes with the page. All states share an origin with the app itself, and
 * would find in theirs what the others opened, and what was typed there. The app does without a database.
 */
export function takeOwnStorage(): void {
  for (const store of ["localStorage", "sessionStorage"])
    Object.defineProperty(window, store, { value: Object.create(methods) as Storage });
  Object.defineProperty(window, "indexedDB", { value: undefined });
}
