import type { Node } from "prosemirror-model";
import { Plugin } from "prosemirror-state";
import { Decoration, DecorationSet } from "prosemirror-view";
import { findWebAddresses } from "~/pages/base/web-addresses.ts";
import { cloneGlyph, type Glyphs } from "./glyphs.ts";

/** Keeps the globe on the line of the address it belongs to. */
const wordJoiner = "\u2060";

/** Marks the web addresses in the text with a small globe. */
export function linkDecorations(glyphs: () => Glyphs): Plugin<DecorationSet> {
  const decorate = (doc: Node) => DecorationSet.create(doc, decorationsOf(doc, glyphs));
  return new Plugin<DecorationSet>({
    state: {
      init: (_config, { doc }) => decorate(doc),
      apply: (change, decorations) => (change.docChanged ? decorate(change.doc) : decorations),
    },
    props: {
      decorations(state) {
        return this.getState(state);
      },
    },
  });
}

function decorationsOf(doc: Node, glyphs: () => Glyphs): Decoration[] {
  const decorations: Decoration[] = [];
  doc.descendants((node, position) => {
    for (const { from, to } of addressesIn(node)) {
      decorations.push(
        Decoration.widget(position + from, () => linkIcon(glyphs()), {
          key: "globe",
          side: -1,
          ignoreSelection: true,
        }),
        Decoration.inline(position + from, position + to, { class: "work-link" }),
      );
    }
  });
  return decorations;
}

/** A change leaves the other lines' nodes as they are, and a message can be long. */
const known = new WeakMap<Node, ReturnType<typeof findWebAddresses>>();

function addressesIn(node: Node): ReturnType<typeof findWebAddresses> {
  const addresses = known.get(node) ?? findWebAddresses(node.text ?? "");
  known.set(node, addresses);
  return addresses;
}

function linkIcon(glyphs: Glyphs): HTMLElement {
  const icon = document.createElement("span");
  icon.className = "work-link-icon";
  icon.contentEditable = "false";
  const globe = cloneGlyph(glyphs, "globe");
  if (globe) icon.append(globe);
  icon.append(wordJoiner);
  return icon;
}
