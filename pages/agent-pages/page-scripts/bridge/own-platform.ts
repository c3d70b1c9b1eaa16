// What browsers offer any page and refuse to these: they get something of their own, which ends with them.

for (const name of ["localStorage", "sessionStorage"])
  Object.defineProperty(window, name, { value: memoryStore(), configurable: true, enumerable: true });
Reflect.deleteProperty(window, "indexedDB");
Reflect.deleteProperty(Window.prototype, "indexedDB");

/** Behaves as the browser's store does, for as long as the page is open. */
function memoryStore(): object {
  const items = new Map<string, string>();
  const members = {
    get length() {
      return items.size;
    },
    key: (index: number) => [...items.keys()][index] ?? null,
    getItem: (key: unknown) => items.get(String(key)) ?? null,
    setItem: (key: unknown, value: unknown) => void items.set(String(key), String(value)),
    removeItem: (key: unknown) => void items.delete(String(key)),
    clear: () => items.clear(),
  };
  const isItem = (name: string | symbol): name is string => typeof name === "string" && !(name in members);
  return new Proxy(members, {
    get: (_, name) => (isItem(name) ? items.get(name) : Reflect.get(members, name)),
    set: (_, name, value) => {
      if (isItem(name)) items.set(name, String(value));
      return true;
    },
    has: (_, name) => name in members || items.has(String(name)),
    deleteProperty: (_, name) => {
      if (isItem(name)) items.delete(name);
      return true;
    },
    ownKeys: () => [...items.keys()],
    getOwnPropertyDescriptor: (_, name) =>
      isItem(name) && items.has(name)
        ? { value: items.get(name), writable: true, enumerable: true, configurable: true }
        : undefined,
  });
}

const dialogs = [
  ["alert", undefined, "show it in the page"],
  ["confirm", false, "ask with await zumo.confirm(text)"],
  ["prompt", null, "ask for it in the page"],
] as const;
for (const [name, answer, advice] of dialogs)
  Object.defineProperty(window, name, {
    value: (...said: readonly unknown[]) => {
      const message = said.length > 0 ? JSON.stringify(String(said[0])) : "";
      console.error(
        `Zumo answered ${name}(${message}) with ${answer}: an agent page can't open the browser's dialogs; ${advice}`,
      );
      return answer;
    },
    configurable: true,
    enumerable: true,
    writable: true,
  });
