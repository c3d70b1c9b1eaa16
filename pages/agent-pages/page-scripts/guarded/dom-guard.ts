import { unsafeFrameElements } from "~/packages/agreed/frame-policy.ts";
import {
  attributeOf,
  DOCUMENT_FRAGMENT_NODE,
  DOCUMENT_NODE,
  ELEMENT_NODE,
  findAll,
  localNameOf,
  lowerCase,
  matches,
  nodesOf,
  parentOf,
  toText,
  typeOf,
} from "./elements.ts";
import { getterOf, methodOf, replaceNative, setterOf } from "./natives.ts";

// Keeps elements out of the page that load or embed something. An embedded document would have a platform of its own,
// with none of these guards, so there must never be one, not even for a moment.

const contentOf = getterOf(HTMLTemplateElement.prototype, "content");
const shadowRootOf = getterOf(Element.prototype, "shadowRoot");
const remove = methodOf(Element.prototype, "remove");
const setAttribute = methodOf(Element.prototype, "setAttribute");
const markupOf = getterOf(Element.prototype, "innerHTML");
const setMarkup = setterOf(Element.prototype, "innerHTML");
const importNode = methodOf(Document.prototype, "importNode");
const createFragment = methodOf(Range.prototype, "createContextualFragment");
const selectContents = methodOf(Range.prototype, "selectNodeContents");
const append = methodOf(Node.prototype, "appendChild");
const currentScriptOf = getterOf(Document.prototype, "currentScript");
const hostOf = getterOf(ShadowRoot.prototype, "host");
const createElement = methodOf(Document.prototype, "createElement");
const rootElementOf = getterOf(Document.prototype, "documentElement");
const wholeMarkupOf = getterOf(Element.prototype, "outerHTML");
const parse = methodOf(DOMParser.prototype, "parseFromString");
const commonPlaceOf = getterOf(Range.prototype, "commonAncestorContainer");
const listen = methodOf(EventTarget.prototype, "addEventListener");
const startsWith = methodOf(String.prototype, "startsWith");
const inputTypeOf = getterOf(InputEvent.prototype, "inputType");
const { console } = window;
const inform = methodOf(console, "info");
const NewRange = Range;
const Refusal = DOMException;
const derive = Object.create as (from: unknown, properties: PropertyDescriptorMap) => object;
const openMode = { mode: { value: "open" } };
const parser = new DOMParser();

// Whatever gets in nevertheless, such as by a text that the browser reads in another way than expected, goes again
// before it has loaded.
const addedIn = getterOf(MutationRecord.prototype, "addedNodes");
const watcher = new MutationObserver((changes) => {
  for (let index = 0; index < changes.length; index++) {
    const added = nodesOf(addedIn(changes[index]));
    for (let place = 0; place < added.length; place++) removeUnsafe(added[place]!);
  }
});
const observe = methodOf(MutationObserver.prototype, "observe");
function watch(tree: Node): void {
  observe(watcher, tree, { childList: true, subtree: true });
}
watch(document);

const rootObservers: ((root: ShadowRoot) => void)[] = [];

/** Nothing runs or loads in it. */
const inertDocument = document.implementation.createHTMLDocument("");
const inertBody = inertDocument.body;

/** Calls the function with every shadow root from now on. */
export function onNewShadowRoot(observer: (root: ShadowRoot) => void): void {
  rootObservers[rootObservers.length] = observer;
}

/**
 * Takes every unsafe element out of a tree, templates and shadow roots included, and opens the roots that it declares,
 * so that nothing of them is out of sight. Tells whether there was anything to change.
 */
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
  const all = findAll(node, "*");
  let found = false;
  for (let index = 0; index < all.length; index++) found = visitElement(all[index]!, refuses) || found;
  return found;
}

/** The element by itself, and the trees that hang on it without being its children. */
function visitElement(element: Element, refuses: boolean): boolean {
  if (matches(element, unsafeFrameElements)) {
    if (refuses) throw refusal();
    remove(element);
    return true;
  }
  const root = shadowRootOf(element);
  if (root) watch(root);
  const inRoot = root ? visit(root, refuses) : false;
  if (localNameOf(element) !== "template") return inRoot;
  const isClosed = !refuses && lowerCase(attributeOf(element, "shadowrootmode") ?? "") === "closed";
  if (isClosed) setAttribute(element, "shadowrootmode", "open");
  const content = templateContent(element);
  return (content ? visit(content, refuses) : false) || isClosed || inRoot;
}

/** A drawing may have an element named "template" that is none. */
function templateContent(element: Element): DocumentFragment | undefined {
  try {
    return contentOf(element);
  } catch {
    return undefined;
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

/** The same for the text of a whole document. */
function cleanDocument(markup: string): string {
  let text = markup;
  for (let attempt = 0; attempt < 4; attempt++) {
    const read = parse(parser, text, "text/html") as Document;
    if (!removeUnsafe(read)) return text;
    text = `<!doctype html>${wholeMarkupOf(rootElementOf(read))}`;
  }
  return "";
}

const nodes = [Element, Document, DocumentFragment, CharacterData, DocumentType];
const insertions: readonly (readonly [object, string])[] = [
  [Node.prototype, "appendChild"],
  [Node.prototype, "insertBefore"],
  [Node.prototype, "replaceChild"],
  [Range.prototype, "insertNode"],
  [Document.prototype, "body"],
  [HTMLTableElement.prototype, "caption"],
  [HTMLTableElement.prototype, "tHead"],
  [HTMLTableElement.prototype, "tFoot"],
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

replaceNative(Range.prototype, "surroundContents", (target, args, native) => {
  refuseUnsafe(args[0]);
  // What it takes in could come from a document of the page's own making.
  refuseUnsafe(commonPlaceOf(target));
  return native(target, args);
});

const makers: readonly (readonly [object, string])[] = [
  [Document.prototype, "createElement"],
  [Document.prototype, "createElementNS"],
  [DOMImplementation.prototype, "createDocument"],
];
for (const [holder, name] of makers)
  replaceNative(holder, name, (target, args, native) => {
    const made = native(target, args);
    refuseUnsafe(made);
    return made;
  });

// What these read isn't part of the page yet, so it can still be cleaned.
const readers: readonly (readonly [object, string])[] = [
  [Range.prototype, "createContextualFragment"],
  [DOMParser.prototype, "parseFromString"],
];
for (const [holder, name] of readers)
  replaceNative(holder, name, (target, args, native) => {
    const read = native(target, args) as Node;
    removeUnsafe(read);
    return read;
  });

// These also make the shadow roots that the text declares.
for (const name of ["parseHTMLUnsafe", "parseHTML"])
  replaceNative(Document, name, (target, args, native) => {
    if (args.length > 0) args[0] = cleanDocument(toText(args[0]));
    return native(target, args);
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
replaceNative(Document.prototype, "execCommand", (target, args, native) => {
  const name = lowerCase(toText(args[0]));
  return native(target, [
    name,
    args[1],
    name === "inserthtml" ? cleanMarkup(toText(args[2]), null) : args[2],
  ]);
});

// What the person pastes, drops or brings back comes in past all of these, so it is cleaned before the page hears of it.
listen(window, "input", (event: Event) => bringsMarkup(event) && removeUnsafe(document), { capture: true });

function bringsMarkup(event: Event): boolean {
  try {
    const type = inputTypeOf(event);
    return startsWith(type, "insertFrom") === true || startsWith(type, "history") === true;
  } catch {
    // Sliders and the like tell of their input without a type.
    return false;
  }
}

// Written markup goes where the writing script stands. The platform's own way begins the document anew when it is
// called late, and every guard would be gone.
for (const name of ["write", "writeln"])
  replaceNative(Document.prototype, name, (target, args) => {
    let markup = "";
    for (let index = 0; index < args.length; index++) markup += toText(args[index]);
    const script = target === document ? currentScriptOf(document) : null;
    const parent = script && parentOf(script);
    if (!parent) {
      inform(console, `Zumo ignored document.${name}(): it works only while the page is being read`);
      return;
    }
    const range = new NewRange();
    selectContents(range, parent);
    const written = createFragment(range, markup) as DocumentFragment;
    removeUnsafe(written);
    append(parent, written);
  });
replaceNative(Document.prototype, "open", (target) => target);

// In a closed root nobody would see from outside what is pressed, nor what is in a tree that comes into the page.
replaceNative(Element.prototype, "attachShadow", (target, args, native) => {
  const root = native(target, [derive(args[0], openMode)]) as ShadowRoot;
  watch(root);
  for (let index = 0; index < rootObservers.length; index++) rootObservers[index]!(root);
  return root;
});

// An element of the page's own could be an embedded document under another name.
replaceNative(CustomElementRegistry.prototype, "define", (target, args, native) => {
  const base = (args[2] as { readonly extends?: unknown } | undefined)?.extends;
  if (base === undefined) return native(target, [args[0], args[1]]);
  const builtIn = toText(base);
  refuseUnsafe(createElement(document, builtIn));
  return native(target, [args[0], args[1], { extends: builtIn }]);
});
Reflect.deleteProperty(window, "XSLTProcessor");

// Connections between browsers know no content policy.
for (const name of Object.getOwnPropertyNames(window))
  if (/^(webkit)?RTC/.test(name)) Reflect.deleteProperty(window, name);
