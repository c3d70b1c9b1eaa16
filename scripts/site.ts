// Writes the public website to dist/site: every page as HTML that needs no scripts, and as Markdown.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { pathToFileURL } from "node:url";
import type { Manifest, Plugin } from "vite";
import { themeScript } from "../pages/base/theme.ts";
import { markdownOf } from "./site-markdown.ts";

type Renderer = typeof import("../pages/app/render-site.tsx");

/** What browsers start every page with. */
export const siteScript = "pages/app/site.tsx";

/** Writes the pages once both halves of the website are built: what browsers load, and what makes their HTML. */
export function sitePages(): Plugin {
  return {
    name: "site-pages",
    enforce: "pre",
    applyToEnvironment: ({ name }) => name === "siteRenderer",
    // Only the modules' own names lead to the files that the browsers' half made of them.
    transform: {
      filter: { code: 'import("~/' },
      handler: (code) => ({
        code: code.replaceAll(/import\("~\/([^"]+)"\)/g, '(loadedModules.add("$1"), import("~/$1"))'),
        map: null,
      }),
    },
    async writeBundle({ dir = "" }) {
      const renderer = pathToFileURL(join(dir, "index.js"));
      await writeSite(join(dir, "../site"), (await import(renderer.href)) as Renderer);
    },
  };
}

async function writeSite(folder: string, { renderSite, siteAddresses }: Renderer): Promise<void> {
  const manifest = JSON.parse(readFileSync(join(folder, ".vite/manifest.json"), "utf8")) as Manifest;
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), text);
  };
  const pageAt = async (address: string) => {
    const { html, modules } = await renderSite(address);
    return html.replace("</head>", () => `${tagsOf(manifest, modules)}</head>`);
  };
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
  rmSync(join(folder, ".vite"), { recursive: true });
}

/**
 * The page is delivered as it is for visitors without scripts. Everybody else sees it so when one of its own scripts
 * doesn't load: of the first one, only a script in the head can hear. What measures visits may be blocked.
 */
const liveScript = `(() => {
  const root = document.documentElement;
  root.removeAttribute("data-scriptless");
  addEventListener("error", ({ target }) => {
    if (target instanceof HTMLScriptElement && target.src.startsWith(origin + "/")) root.dataset.scriptless = "";
  }, true);
})();`;

/** The theme, the styles and the scripts of a page that is made of these modules. */
function tagsOf(manifest: Manifest, modules: readonly string[]): string {
  const scripts = new Set<string>();
  // Those that every page has say which layers the others' rules belong to.
  const styles = new Set(manifest[siteScript]?.css);
  const add = (name: string) => {
    const chunk = manifest[name];
    if (!chunk || scripts.has(chunk.file)) return;
    scripts.add(chunk.file);
    chunk.imports?.forEach(add);
    for (const file of chunk.css ?? []) styles.add(file);
  };
  for (const name of [siteScript, ...modules]) add(name);
  const [first, ...others] = scripts;
  return [
    `<script>${themeScript}${liveScript}</script>`,
    ...[...styles].map((file) => `<link rel="stylesheet" crossorigin href="/${file}">`),
    `<script type="module" crossorigin src="/${first}"></script>`,
    ...others.map((file) => `<link rel="modulepreload" crossorigin href="/${file}">`),
  ].join("\n");
}
