import { unsafeFrameElements } from "../frame/policy.ts";
import { getterOf, methodOf, replaceNative, setterOf } from "./natives.ts";

// Keeps elements out of the page that load or embed something. An embedded document would have a platform of its own,
// with none of these guards, so there must never be one, not even for a moment.

const { ELEMENT_NODE, DOCUMENT_NODE, DOCUMENT_FRAGMENT_NODE } = Node;
const nodeTypeOf = getterOf(Node.prototype, "nodeType");
const localNameOf = getterOf(Element.prototype, "localName");
const contentOf = getterOf(HTMLTemplateElement.prototype, "content");
const openRootOf = getterOf(Element.prototype, "shadowRoot");
const parentOf = getterOf(Node.prototype, "parentNode");
const matches = methodOf(Element.prototype, "matches");
const remove = methodOf(Element.prototype, "remove");
const queryAll = {
  [ELEMENT_NODE]: methodOf(Element.prototype, "querySelectorAll"),
  [DOCUMENT_NODE]: methodOf(Document.prototype, "querySelectorAll"),
  [DOCUMENT_FRAGMENT_NODE]: methodOf(DocumentFragment.prototype, "querySelectorAll"),
};
const lengthOf = getterOf(NodeList.prototype, "length");
const itemOf = methodOf(NodeList.prototype, "item");
const markupOf = getterOf(Element.prototype, "innerHTML");
const setMarkup = setterOf(Element.prototype, "innerHTML");
const importNode = methodOf(Document.prototype, "importNode");
const createFragment = methodOf(Range.prototype, "createContextualFragment");
const selectContents = methodOf(Range.prototype, "selectNodeContents");
const append = methodOf(Node.prototype, "appendChild");
const currentScriptOf = getterOf(Document.prototype, "currentScript");
const hostOf = getterOf(ShadowRoot.prototype, "host");
const createElement = methodOf(Document.prototype, "createElement");
const lowerCase = methodOf(String.prototype, "toLowerCase");
const toText = String;
const Refusal = DOMException;

const closedRoots = new WeakMap<object, ShadowRoot>();
const closedRootOf = methodOf(WeakMap.prototype, "get");
const keepRoot = methodOf(WeakMap.prototype, "set");
const rootObservers: ((root: ShadowRoot) => void)[] = [];

/** Nothing runs or loads in it. */
const inertDocument = document.implementation.createHTMLDocument("");
const inertBody = inertDocument.body;

/** Calls the function with every shadow root from now on. */
export function onNewShadowRoot(observer: (root: ShadowRoot) => void): void {
  rootObservers[rootObservers.length] = observer;
}

/** Takes every unsafe element out of a tree, templates and shadow roots included. Tells whether there was any. */
function removeUnsafe(node: Node): boolean {
  return visit(node, false);
}

/** Fails for a tree with an unsafe element in it. */
function refuseUnsafe(node: unknown): void {
  visit(node, true);
}

function visit(node: unknown, refuses: boolean): boolean {
  const type = typeOf(node);
  if (type !== ELEMENT_NODE && type !== DOCUMENT_NODE && type !== DOCUMENT_FRAGMENT_NODE) return false;
  if (type === ELEMENT_NODE && visitElement(node as Element, refuses)) return true;
  const all = queryAll[type](node, "*");
  let found = false;
  for (let index = 0; index < lengthOf(all); index++)
    found = visitElement(itemOf(all, index) as Element, refuses) || found;
  return found;
}

/** The element by itself, and the trees that hang on it without being its children. */
function visitElement(element: Element, refuses: boolean): boolean {
  if (matches(element, unsafeFrameElements)) {
    if (refuses) throw refusal();
    remove(element);
    return true;
  }
  const root = openRootOf(element) ?? closedRootOf(closedRoots, element);
  const inRoot = root ? visit(root, refuses) : false;
  const content = localNameOf(element) === "template" ? templateContent(element) : undefined;
  return (content ? visit(content, refuses) : false) || inRoot;
}

/** A drawing may have an element named "template" that is none. */
function templateContent(element: Element): DocumentFragment | undefined {
  try {
    return contentOf(element);
  } catch {
    return undefined;
  }
}

function typeOf(node: unknown): number {
  try {
    return nodeTypeOf(node);
  } catch {
    return 0;
  }
}

function refusal(): DOMException {
  return new Refusal("Zumo doesn't allow this element in a UI", "NotSupportedError");
}

/**
 * Markup without unsafe elements. The same text can mean different things in different places, so it is read where it
 * will stand, and read again until nothing more had to go.
 */
function cleanMarkup(markup: string, context: unknown): string {
  const place = typeOf(context) === ELEMENT_NODE ? context : inertBody;
  let text = markup;
  for (let attempt = 0; attempt < 4; attempt++) {
    const scratch = importNode(inertDocument, place, false) as Element;
    setMarkup(scratch, text);
    if (!removeUnsafe(scratch)) return text;
    text = markupOf(scratch);
  }
  return "";
}

const nodes = [Element, Document, DocumentFragment, CharacterData, DocumentType];
const insertions: readonly (readonly [object, string])[] = [
  [Node.prototype, "appendChild"],
  [Node.prototype, "insertBefore"],
  [Node.prototype, "replaceChild"],
  [Range.prototype, "insertNode"],
  [Range.prototype, "surroundContents"],
  [Element.prototype, "insertAdjacentElement"],
  ...["append", "prepend", "before", "after", "replaceWith", "replaceChildren", "moveBefore"].flatMap(
    (name) => nodes.map((node) => [node.prototype as object, name] as const),
  ),
];
for (const [holder, name] of insertions)
  replaceNative(holder, name, (target, args, native) => {
    for (let index = 0; index < args.length; index++) refuseUnsafe(args[index]);
    return native(target, args);
  });

for (const name of ["createElement", "createElementNS"])
  replaceNative(Document.prototype, name, (target, args, native) => {
    const element = native(target, args);
    refuseUnsafe(element);
    return element;
  });

// What these read isn't part of the page yet, so it can still be cleaned.
const readers: readonly (readonly [object, string])[] = [
  [Range.prototype, "createContextualFragment"],
  [DOMParser.prototype, "parseFromString"],
  [Document, "parseHTMLUnsafe"],
  [Document, "parseHTML"],
];
for (const [holder, name] of readers)
  replaceNative(holder, name, (target, args, native) => {
    const read = native(target, args) as Node;
    removeUnsafe(read);
    return read;
  });

/** What takes markup as its only text, and the element that the markup will stand in. */
const writers: readonly (readonly [object, string, (target: unknown) => unknown])[] = [
  [Element.prototype, "innerHTML", (target) => target],
  [Element.prototype, "outerHTML", parentOf],
  [Element.prototype, "setHTMLUnsafe", (target) => target],
  [Element.prototype, "setHTML", (target) => target],
  [ShadowRoot.prototype, "innerHTML", hostOf],
  [ShadowRoot.prototype, "setHTMLUnsafe", hostOf],
  [ShadowRoot.prototype, "setHTML", hostOf],
];
for (const [holder, name, contextOf] of writers)
  replaceNative(holder, name, (target, args, native) => {
    // Null stands for no markup, as it does to the platform.
    if (args.length > 0) args[0] = cleanMarkup(args[0] === null ? "" : toText(args[0]), contextOf(target));
    return native(target, args);
  });
replaceNative(Element.prototype, "insertAdjacentHTML", (target, args, native) => {
  if (args.length < 2) return native(target, args);
  const where = lowerCase(toText(args[0]));
  const isBeside = where === "beforebegin" || where === "afterend";
  return native(target, [where, cleanMarkup(toText(args[1]), isBeside ? parentOf(target) : target)]);
});
replaceNative(Document.prototype, "execCommand", (target, [command, showsUi, value], native) => {
  const name = lowerCase(toText(command));
  return native(target, [name, showsUi, name === "inserthtml" ? cleanMarkup(toText(value), null) : value]);
});

// Written markup goes where the writing script stands. The platform's own way begins the document anew when it is
// called late, and every guard would be gone.
for (const name of ["write", "writeln"])
  replaceNative(Document.prototype, name, (target, args) => {
    let markup = "";
    for (let index = 0; index < args.length; index++) markup += toText(args[index]);
    const script = target === document ? currentScriptOf(document) : null;
    const parent = script && parentOf(script);
    if (!parent) {
      console.info(`Zumo ignored document.${name}(): it works only while the page is being read`);
      return;
    }
    const range = new Range();
    selectContents(range, parent);
    const written = createFragment(range, markup) as DocumentFragment;
    removeUnsafe(written);
    append(parent, written);
  });
replaceNative(Document.prototype, "open", (target) => target);

replaceNative(Element.prototype, "attachShadow", (target, args, native) => {
  const root = native(target, args) as ShadowRoot;
  keepRoot(closedRoots, target, root);
  for (let index = 0; index < rootObservers.length; index++) rootObservers[index]!(root);
  return root;
});

// An element of the page's own could be an embedded document under another name.
replaceNative(CustomElementRegistry.prototype, "define", (target, [name, constructor, options], native) => {
  const base = (options as { readonly extends?: unknown } | undefined)?.extends;
  if (base === undefined) return native(target, [name, constructor]);
  const builtIn = toText(base);
  refuseUnsafe(createElement(document, builtIn));
  return native(target, [name, constructor, { extends: builtIn }]);
});
Reflect.deleteProperty(window, "XSLTProcessor");

// Connections between browsers know no content policy.
for (const name of Object.getOwnPropertyNames(window))
  if (/^(webkit)?RTC/.test(name)) Reflect.deleteProperty(window, name);
