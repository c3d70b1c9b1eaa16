import type { Element, ElementContent, Root } from "hast";

interface VeilOptions {
  /** How long the text was after each time it grew. */
  readonly lengths: readonly number[];
}

const blockTags = new Set(["p", "li", "h1", "h2", "h3", "h4", "h5", "h6", "th", "td"]);
const inlineTags = new Set(["a", "strong", "em", "del", "code", "sup"]);

/** Lays a veil over the end of a growing text, which lifts from each piece that is added. */
export function streamingVeil({ lengths }: VeilOptions) {
  return (tree: Root): void => cover(tree, lengths);
}

function cover(parent: Root | Element, lengths: readonly number[]): void {
  for (const child of parent.children) if (child.type === "element") cover(child, lengths);
  if (parent.type !== "element") return;
  if (parent.tagName === "pre") coverCode(parent, lengths);
  if (!blockTags.has(parent.tagName)) return;
  const last = parent.children.findLastIndex(
    (child) => isWords(child) || (child.type === "element" && inlineTags.has(child.tagName)),
  );
  const child = parent.children[last];
  if (child) parent.children.splice(last + 1, 0, veilAfter(child, lengths));
}

/** The line feed at the end of a code block would put the veil on a line of its own. */
function coverCode({ children }: Element, lengths: readonly number[]): void {
  const code = children.find(
    (child): child is Element => child.type === "element" && child.tagName === "code",
  );
  const text = code?.children.at(-1);
  if (!code || text?.type !== "text" || !isWords(text)) return;
  const words = text.value.trimEnd();
  const rest = text.value.slice(words.length);
  text.value = words;
  code.children.push(veilAfter(code, lengths), { type: "text", value: rest });
}

function isWords(node: ElementContent): boolean {
  return node.type === "text" && node.value.trim() !== "";
}

/** Two classes take turns, since only a change of class begins the motion anew. */
function veilAfter(node: ElementContent, lengths: readonly number[]): Element {
  const end = node.position?.end.offset ?? Infinity;
  const found = lengths.findIndex((length) => length >= end);
  const growth = found < 0 ? lengths.length - 1 : found;
  const className = growth % 2 ? ["work-veil", "is-odd"] : ["work-veil"];
  return { type: "element", tagName: "span", properties: { className }, children: [] };
}
