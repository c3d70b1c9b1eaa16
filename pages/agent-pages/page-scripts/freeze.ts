// The last script before the page's own: what the guards and the bridge build on stays as it is.

const names = [
  "EventTarget",
  "Node",
  "Element",
  "HTMLElement",
  "Document",
  "HTMLDocument",
  "DocumentFragment",
  "ShadowRoot",
  "CharacterData",
  "Text",
  "Range",
  "HTMLTemplateElement",
  "HTMLIFrameElement",
  "DOMParser",
  "NodeList",
  "HTMLCollection",
  "MessagePort",
  "MessageChannel",
  "DOMException",
  "Event",
  "MessageEvent",
  "UserActivation",
  "Array",
  "Function",
  "Object",
  "String",
  "RegExp",
  "Map",
  "Set",
  "Promise",
  "JSON",
] as const;

for (const name of names) {
  const shared = (window as unknown as Readonly<Record<string, { readonly prototype?: object }>>)[name];
  if (shared?.prototype) Object.freeze(shared.prototype);
  Object.freeze(shared);
}
Object.freeze(Reflect);
