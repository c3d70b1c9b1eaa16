/*
 * Turns a message's plain text, in which mentions are written as links, into a ProseMirror
 * document and back. Going in, the text is split at its mentions and the rest at its line feeds,
 * all into the one paragraph. Coming out, the nodes are walked in order and written back, so that
 * editing and copying can work on nodes while the page outside deals in text.
 */
import { Fragment, type Node, Schema } from "prosemirror-model";
import { formatMentionLink, type MentionLink, splitMentions } from "~/pages/base/mentions.ts";

/** One paragraph, in which line breaks are nodes and mentions can't be broken up. */
export const messageSchema = new Schema({
  nodes: {
    doc: { content: "paragraph" },
    paragraph: { content: "inline*", parseDOM: [{ tag: "p" }], toDOM: () => ["p", 0] },
    text: { group: "inline" },
    hard_break: {
      group: "inline",
      inline: true,
      selectable: false,
      parseDOM: [{ tag: "br" }],
      toDOM: () => ["br"],
    },
    mention: {
      group: "inline",
      inline: true,
      atom: true,
      attrs: { kind: {}, label: {}, ref: {} },
      toDOM: ({ attrs }) => ["span", { class: "work-mention", "data-kind": attrs["kind"] }, attrs["label"]],
    },
  },
});

/** Marks an edit that follows the text given from outside: no limit holds for it. */
export const outsideEditMeta = "zumo.outside";

export function messageDocFromText(text: string): Node {
  const nodes = splitMentions(text).flatMap((part) =>
    typeof part === "string" ? linesOf(part) : [mentionNode(part)],
  );
  return messageSchema.node("doc", undefined, messageSchema.node("paragraph", undefined, nodes));
}

export function textOfMessageDoc(content: Node | Fragment): string {
  let text = "";
  content.descendants((node) => {
    if (node.isText) text += node.text ?? "";
    else if (node.type === messageSchema.nodes.hard_break) text += "\n";
    else if (node.type === messageSchema.nodes.mention) text += formatMentionLink(mentionOf(node));
  });
  return text;
}

export function mentionNode(mention: MentionLink): Node {
  return messageSchema.node("mention", { ...mention });
}

export function mentionOf({ attrs }: Node): MentionLink {
  return attrs as MentionLink;
}

function linesOf(text: string): readonly Node[] {
  // Each line but the first brings its break with it: "a\n\nb" becomes a, break, break, b. An
  // empty line adds no text node, since ProseMirror refuses empty ones.
  return text.split("\n").flatMap((line, index) => {
    const words = line ? [messageSchema.text(line)] : [];
    return index > 0 ? [messageSchema.node("hard_break"), ...words] : words;
  });
}
