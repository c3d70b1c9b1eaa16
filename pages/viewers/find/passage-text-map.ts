import type { TextMap } from "./text-map.ts";

const startsLine = "br,p,li,h1,h2,h3,h4,h5,h6,tr,td,th,pre,blockquote,ul,ol,table,hr,div";

/** The text of a document that is set in HTML: what stands on a line of its own does so here, too. */
export function passageTextMap(element: Element): TextMap {
  const nodes: Text[] = [];
  const starts: number[] = [];
  const paragraphs = [0];
  let text = "";
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  while (walker.nextNode()) {
    const node = walker.currentNode;
    if (node instanceof Text) {
      nodes.push(node);
      starts.push(text.length);
      text += node.data;
    } else if ((node as Element).matches(startsLine)) {
      if (text !== "" && !text.endsWith("\n")) text += "\n";
      if (!(node as Element).matches("br")) paragraphs.push(text.length);
    }
  }
  return { text, nodes, starts, paragraphs };
}
