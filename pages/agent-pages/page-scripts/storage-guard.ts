import { onNewShadowRoot } from "./dom-guard.ts";
import { getterOf, methodOf, replaceNative } from "./natives.ts";

// Nothing outlasts the page: it keeps no data, opens no dialog of the browser's and submits no form.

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

replaceNative(HTMLFormElement.prototype, "submit", () => {
  console.info("Zumo ignored form.submit(): use requestSubmit(), which runs the page's submit handlers");
});

const targetOf = getterOf(Event.prototype, "target");
const submitterOf = getterOf(SubmitEvent.prototype, "submitter");
const attributeOf = methodOf(Element.prototype, "getAttribute");
const cancel = methodOf(Event.prototype, "preventDefault");
const listen = methodOf(EventTarget.prototype, "addEventListener");

/** Only a dialog's form does anything by itself: it closes its dialog. */
function keepForm(event: Event): void {
  const submitter = submitterOf(event);
  const method =
    (submitter && attributeOf(submitter, "formmethod")) ?? attributeOf(targetOf(event), "method");
  if (String(method).toLowerCase() !== "dialog") cancel(event);
}

listen(window, "submit", keepForm, true);
onNewShadowRoot((root) => void listen(root, "submit", keepForm, true));
