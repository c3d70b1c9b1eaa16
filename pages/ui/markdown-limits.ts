import type { Nodes, Root } from "mdast";
import type { Code, Construct, Extension, State, TokenizeContext } from "micromark-util-types";
import type { Processor } from "unified";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import { mentionSchemePattern } from "~/pages/base/mentions.ts";
import { inPieces } from "./drawn-text.ts";

const { length, lines, depth, pieces, effort } = drawingLimits.markdown;

/** A line that asks for a thousand columns, or that may begin hundreds of lists: just to look at it takes long. */
const endlessLine = /^(?:[^|]*\|){1000}|(?:[-*+_][ \t]+){200}/;
/** A link repeats the address that it refers to. */
const longestAddress = 2000;

export function isLongMarkdown(text: string): boolean {
  if (text.length > length) return true;
  const written = text.split(/\r\n?|\n/, lines + 1);
  return written.length > lines || written.some((line) => endlessLine.test(line));
}

/** Stops, by an error, at a text that would take long to read or to draw. */
export function markdownLimits(this: Processor) {
  const data = this.data() as { micromarkExtensions?: Extension[] };
  (data.micromarkExtensions ??= []).push(readingLimits());
  return checkTree;
}

/** Sees each mark where the parser comes upon it, so that those in code don't count. */
function readingLimits(): Extension {
  const marks = new WeakMap<TokenizeContext, number>();
  let work = 0;
  const spend = (more: number): void => {
    work += more;
    if (work > effort) throw new RangeError("The text is too intricate.");
  };
  const mark = (paragraph: TokenizeContext): void => {
    const earlier = marks.get(paragraph) ?? 0;
    marks.set(paragraph, earlier + 1);
    spend(earlier);
  };
  // Each list, quote or footnote on a line begins further in than what it is in.
  const container = (line: TokenizeContext): void => {
    const { column } = line.now();
    spend(column > depth ? Infinity : column * 10);
  };
  return {
    text: onCharacters("*_~`![]", {
      tokenize(effects, _, nok) {
        const run =
          (first: Code): State =>
          (code) => {
            if (code !== first) return nok(code);
            mark(this);
            effects.consume(code);
            return run(first);
          };
        return (code) => {
          effects.enter("data");
          return run(code)(code);
        };
      },
    }),
    document: onCharacters("*+->[0123456789", {
      tokenize(_, __, nok) {
        container(this);
        return nok;
      },
    }),
  };
}

/** What looks at a character and then leaves it to the others to make something of it. */
function onCharacters(characters: string, construct: Construct): Record<number, Construct> {
  return Object.fromEntries(characters.split("").map((character) => [character.charCodeAt(0), construct]));
}

function checkTree(tree: Root): void {
  let count = 0;
  let lookUps = 0;
  let level: readonly Nodes[] = [tree];
  for (let at = 0; level.length > 0; at += 1) {
    for (const node of level) {
      count += weight(node);
      if (mayBeMention(node) && ++lookUps > drawingLimits.mentions) keepPlain(node);
    }
    if (at > depth || count > pieces) throw new RangeError("The text is too large.");
    level = level.flatMap((node) => {
      if (!("children" in node)) return [];
      Object.assign(node, { children: node.children.flatMap(textInPieces) });
      return node.children;
    });
  }
}

function textInPieces(node: Nodes): Nodes | Nodes[] {
  if (node.type !== "text") return node;
  const wordEnd = (): Nodes => ({ type: "emphasis", children: [], data: { hName: "wbr" } });
  return inPieces(node.value, wordEnd).map((one) =>
    typeof one === "string" ? { ...node, value: one } : one,
  );
}

type MaybeMention = Extract<Nodes, { readonly type: "inlineCode" | "link" }>;

function mayBeMention(node: Nodes): node is MaybeMention {
  return node.type === "inlineCode" || (node.type === "link" && mentionSchemePattern.test(node.url));
}

function keepPlain(node: MaybeMention): void {
  if (node.type === "link") node.url = "";
  // Code of a language names no file.
  else node.data = { hProperties: { className: ["language-text"] } };
}

function weight(node: Nodes): number {
  // A table is filled up to its full width.
  if (node.type === "table") return node.children.length * (node.align?.length ?? 1);
  return node.type === "definition" && node.url.length > longestAddress ? Infinity : 1;
}
