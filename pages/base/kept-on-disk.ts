import { loadOnce } from "./load-once.ts";
import { localKeys } from "./storage-keys.ts";

/** Takes texts as they are typed, all of them or none; an empty one goes. */
type Keep = (...texts: readonly (readonly [key: string, text: string])[]) => void;

const store = "texts";
const open = loadOnce(() => {
  const request = indexedDB.open(localKeys.unsent, 1);
  request.addEventListener("upgradeneeded", () => request.result.createObjectStore(store));
  return answerOf(request);
});
let clearings = 0;
const restorations: Promise<void>[] = [];

/**
 * Keeps half-written words where they outlive the window and a crash: the browser writes its simple storage so late that
 * a crash takes the last minute along. `restore` gets what an earlier window left, once.
 */
export function keepOnDisk(area: string, restore: (key: string, text: string) => void): Keep {
  if (typeof indexedDB === "undefined") return () => undefined;
  const before = clearings;
  const restoration = readDisk(area).then(
    (texts) => {
      for (const [key, text] of texts) if (clearings === before) restore(key, text);
    },
    () => undefined,
  );
  restorations.push(restoration);
  return (...texts) =>
    change((kept) => {
      for (const [key, text] of texts)
        if (text) kept.put(text, `${area}:${key}`);
        else kept.delete(`${area}:${key}`);
    });
}

/** Every area that is there by now has got back what an earlier window left. */
export async function restoredFromDisk(): Promise<void> {
  await Promise.all(restorations);
}

/** Forgets the words of every area, also of those that this page has not loaded. */
export function clearDisk(): void {
  clearings += 1;
  if (typeof indexedDB !== "undefined") change((texts) => texts.clear());
}

/** What the disk has of an area, once everything that was written before is there. */
export async function readDisk(area: string): Promise<readonly (readonly [key: string, text: string])[]> {
  const texts = (await open()).transaction(store).objectStore(store);
  const range = IDBKeyRange.bound(`${area}:`, `${area}:\uffff`);
  const [keys, values] = await Promise.all([
    answerOf(texts.getAllKeys(range)),
    answerOf(texts.getAll(range)),
  ]);
  return keys.map((key, index) => [(key as string).slice(area.length + 1), values[index] as string]);
}

/** Where the disk refuses, the words are still in the window. */
function change(write: (texts: IDBObjectStore) => void): void {
  open().then(
    (database) => {
      const transaction = database.transaction(store, "readwrite");
      write(transaction.objectStore(store));
      // Otherwise the disk would wait for an answer of this page, which may be busy or gone by then.
      transaction.commit();
    },
    () => undefined,
  );
}

function answerOf<Value>(request: IDBRequest<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    request.addEventListener("success", () => resolve(request.result));
    request.addEventListener("error", () => reject(request.error ?? new Error("The disk didn’t answer.")));
  });
}
