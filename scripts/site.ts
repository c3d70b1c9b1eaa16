// Writes the public website to dist/site: every page as HTML that needs no scripts, and as Markdown.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { pathToFileURL } from "node:url";
import rehypeParse from "rehype-parse";
import rehypeRemark from "rehype-remark";
import remarkGfm from "remark-gfm";
import remarkStringify from "remark-stringify";
import { unified } from "unified";
import type { Plugin } from "vite";

type Renderer = typeof import("../pages/app/render-site.tsx");
interface Element {
  readonly tagName?: string;
  readonly properties?: Readonly<Record<string, unknown>>;
}

/** What a page shows only to those who look at it, or can press it. */
const leftOut = new Set(["button", "form", "input", "nav", "select", "textarea", "svg", "script", "style"]);

/** Writes the pages once both halves of the website are built: what browsers load, and what makes their HTML. */
export function sitePages(): Plugin {
  return {
    name: "site-pages",
    applyToEnvironment: ({ name }) => name === "siteRenderer",
    async writeBundle({ dir = "" }) {
      const renderer = pathToFileURL(join(dir, "index.js"));
      await writeSite(join(dir, "../site"), (await import(renderer.href)) as Renderer);
    },
  };
}

async function writeSite(folder: string, { renderSite, siteAddresses }: Renderer): Promise<void> {
  const built = readFileSync(join(folder, "site.html"), "utf8");
  const tags = /<head>([\s\S]*)<\/head>/.exec(built)?.[1]?.trim() ?? "";
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), text);
  };
  const pageAt = async (address: string) =>
    (await renderSite(address)).replace("</head>", () => `${tags}</head>`);
  for (const address of await siteAddresses()) {
    const page = await pageAt(address);
    const name = address === "/" ? "/index" : address;
    write(`${name}.html`, page);
    write(`${name}.md`, await markdownOf(page));
  }
  // What the consent manager goes by: everybody is asked, wherever they are.
  write(
    "consent.json",
    JSON.stringify({
      jurisdiction: "GDPR",
      location: { countryCode: null, regionCode: null },
      translations: { language: "en", translations: {} },
      branding: "none",
    }),
  );
  write("404.html", await pageAt("/404"));
  rmSync(join(folder, "site.html"));
}

async function markdownOf(page: string): Promise<string> {
  const main = /<main[\s\S]*<\/main>/.exec(page)?.[0] ?? "";
  const text = await unified()
    .use(rehypeParse, { fragment: true })
    .use(() => (tree) => leaveOut(tree))
    .use(rehypeRemark)
    .use(remarkGfm)
    .use(remarkStringify, { bullet: "-" })
    .process(main);
  return String(text);
}

function leaveOut(node: object): void {
  if (!("children" in node) || !Array.isArray(node.children)) return;
  node.children = node.children.filter(
    ({ type, tagName = "", properties }: Element & { readonly type: string }) =>
      type !== "comment" && !leftOut.has(tagName) && properties?.["ariaHidden"] !== "true",
  );
  for (const child of node.children as readonly object[]) leaveOut(child);
}
