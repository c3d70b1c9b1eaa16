import type { Element, ElementContent, Root } from "hast";
import rehypeParse from "rehype-parse";
import rehypeRemark from "rehype-remark";
import remarkGfm from "remark-gfm";
import remarkStringify from "remark-stringify";
import { unified } from "unified";

/** The content of a page for those who read text, agents above all. */
export async function markdownOf(page: string): Promise<string> {
  const main = /<main[\s\S]*<\/main>/.exec(page)?.[0] ?? "";
  const text = await unified()
    .use(rehypeParse, { fragment: true })
    .use(() => readAloud)
    .use(rehypeRemark)
    .use(remarkGfm)
    .use(remarkStringify, { bullet: "-" })
    .process(main);
  return String(text);
}

/** Leaves of each element what somebody would hear who can't see the page. */
function readAloud(parent: Root | Element): void {
  parent.children = (parent.children as readonly ElementContent[]).flatMap<ElementContent>(
    (node, index, siblings) => {
      if (node.type === "comment" || (node.type === "element" && isLeftOut(node))) return [];
      if (node.type !== "element") return [node];
      readAloud(node);
      const { tagName, properties, children } = node;
      const label = properties["ariaLabel"];
      const isNamedByLabel = tagName === "svg" || properties["role"] === "img";
      const spoken: ElementContent = isNamedByLabel
        ? { type: "text", value: label ?? "" }
        : tagName === "button" || properties["role"] === "group"
          ? { type: "element", tagName: "span", properties: {}, children }
          : node;
      // Only styles keep apart what stands side by side.
      const isApart = tagName === "div" || siblings[index - 1]?.type === "element";
      return isApart ? [{ type: "text", value: " " }, spoken] : [spoken];
    },
  );
}

/** What only helps to get about or to write something, and what isn't chosen among several. */
function isLeftOut({ tagName, properties }: Element): boolean {
  return (
    ["form", "input", "nav", "script", "style"].includes(tagName) ||
    properties["ariaHidden"] === "true" ||
    properties["ariaPressed"] === "false" ||
    properties["ariaChecked"] === "false"
  );
}
