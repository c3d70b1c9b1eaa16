/*
 * Builds the element that stands for a mention inside the ProseMirror editor. All of it is made
 * once in the constructor: an icon or picture first, then the name, with data attributes for the
 * kind and the reference. Afterwards only the mark of selection changes.
 */
import type { Node } from "prosemirror-model";
import type { NodeView } from "prosemirror-view";
import { mediaKindOfPath } from "~/pages/base/media-kinds.ts";
import type { MentionLink } from "~/pages/base/mentions.ts";
import { appIconGlyph, cloneGlyph, type Glyphs } from "./glyphs.ts";
import { type MentionPictureInfo, mentionPictureElement } from "./mention-picture-element.ts";
import { mentionOf } from "./message-document.ts";

/** A mention in the text being written. */
export class MentionNodeView implements NodeView {
  readonly dom = document.createElement("span");

  constructor(
    node: Node,
    glyphs: Glyphs,
    picture: ((mention: MentionLink) => MentionPictureInfo | undefined) | undefined,
  ) {
    const mention = mentionOf(node);
    this.dom.className = "work-mention";
    // Keeps the caret out of the mention, so it is handled as one piece.
    this.dom.contentEditable = "false";
    this.dom.dataset["kind"] = mention.kind;
    // Without a callback, or when it knows no picture, the icon is used.
    const shown = picture?.(mention);
    const icon = shown ? mentionPictureElement(shown) : iconOf(mention, glyphs);
    if (icon) this.dom.append(icon);
    if (mention.kind === "app") this.dom.dataset["ref"] = mention.ref;
    // A skill shows its reference behind a slash, not its label.
    if (mention.kind === "skill") {
      this.dom.dataset["skill"] = mention.ref;
      const slash = document.createElement("span");
      slash.className = "work-mention-slash";
      slash.textContent = "/";
      this.dom.append(slash, mention.ref);
    } else {
      this.dom.append(mention.label);
    }
  }

  selectNode(): void {
    this.dom.dataset["selected"] = "";
  }

  deselectNode(): void {
    delete this.dom.dataset["selected"];
  }

  /**
   * Tells ProseMirror not to read changes inside the element back into the document.
   */
  ignoreMutation(): boolean {
    return true;
  }
}

/**
 * Skills have no icon, as the slash marks them.
 */
function iconOf({ kind, ref }: MentionLink, glyphs: Glyphs): globalThis.Node | undefined {
  if (kind === "app") return appIconGlyph(glyphs, ref);
  return kind === "file" ? cloneGlyph(glyphs, mediaKindOfPath(ref)) : undefined;
}
