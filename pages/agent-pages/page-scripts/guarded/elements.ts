import { getterOf, methodOf } from "./natives.ts";

// What the guards read of a page's elements. A page may put properties of its own on each of them.

export const { ELEMENT_NODE, DOCUMENT_NODE, DOCUMENT_FRAGMENT_NODE } = Node;

const nodeTypeOf = getterOf(Node.prototype, "nodeType");
const queryAll = {
  [ELEMENT_NODE]: methodOf(Element.prototype, "querySelectorAll"),
  [DOCUMENT_NODE]: methodOf(Document.prototype, "querySelectorAll"),
  [DOCUMENT_FRAGMENT_NODE]: methodOf(DocumentFragment.prototype, "querySelectorAll"),
};
const lengthOf = getterOf(NodeList.prototype, "length");
const itemOf = methodOf(NodeList.prototype, "item");

/** The number of a node's type; 0 for anything else. */
export function typeOf(node: unknown): number {
  try {
    return nodeTypeOf(node);
  } catch {
    return 0;
  }
}

/** A list that is safe to go through by its numbers. */
export function findAll(root: unknown, selector: string): ArrayLike<Element> {
  return nodesOf(queryAll[typeOf(root) as keyof typeof queryAll](root, selector)) as ArrayLike<Element>;
}

/** The same for a list of the platform's. */
export function nodesOf(list: unknown): ArrayLike<Node> {
  const all: Node[] = [];
  for (let index = 0; index < lengthOf(list); index++) all[index] = itemOf(list, index) as Node;
  return all;
}

const findInDocument = methodOf(Document.prototype, "getElementById");
const findInFragment = methodOf(DocumentFragment.prototype, "getElementById");

export function findById(root: unknown, id: string): Element | null {
  const type = typeOf(root);
  if (type !== DOCUMENT_NODE && type !== DOCUMENT_FRAGMENT_NODE) return null;
  return (type === DOCUMENT_NODE ? findInDocument : findInFragment)(root, id) as Element | null;
}

export const localNameOf = getterOf(Element.prototype, "localName");
export const parentOf = getterOf(Node.prototype, "parentNode");
export const matches = methodOf(Element.prototype, "matches");
export const attributeOf = methodOf(Element.prototype, "getAttribute") as (
  element: unknown,
  name: string,
) => string | null;
export const lowerCase = methodOf(String.prototype, "toLowerCase") as (text: string) => string;
export const toText = String;
