import { siteOrigin } from "~/packages/agreed/site-origin.ts";
import { assetUrl } from "~/pages/base/assets.ts";

/** Plain lists, since the router takes no read-only ones. */
export interface SiteHead {
  readonly meta: Record<string, string>[];
  readonly links?: Record<string, string>[];
  readonly scripts?: { type: string; children: string }[];
}

const sharePictureText = "A team of six Zumo creative agents";

/** The document head of a public page: what search engines, link previews and Markdown readers ask for. */
export function siteHead(
  path: string,
  title: string,
  description: string,
  jsonLd?: Readonly<Record<string, unknown>>,
): SiteHead {
  const address = new URL(path, siteOrigin).href;
  // Link previews read it from elsewhere, where only a whole address leads to it.
  const picture = new URL(assetUrl("creative-department-poster-v4.webp"), siteOrigin).href;
  return {
    meta: [
      { title },
      { name: "description", content: description },
      { property: "og:site_name", content: "Zumo" },
      { property: "og:type", content: "website" },
      { property: "og:title", content: title },
      { property: "og:description", content: description },
      { property: "og:url", content: address },
      { property: "og:image", content: picture },
      { property: "og:image:alt", content: sharePictureText },
      { name: "twitter:card", content: "summary_large_image" },
      { name: "twitter:title", content: title },
      { name: "twitter:description", content: description },
      { name: "twitter:image", content: picture },
    ],
    links: [
      { rel: "canonical", href: address },
      { rel: "alternate", type: "text/markdown", href: `${path === "/" ? "/index" : path}.md` },
    ],
    scripts: jsonLd ? [structuredData(jsonLd)] : [],
  };
}

/** "<" is escaped, so that no text inside can end the script element. */
function structuredData(jsonLd: Readonly<Record<string, unknown>>): { type: string; children: string } {
  const text = JSON.stringify({ "@context": "https://schema.org", ...jsonLd });
  return { type: "application/ld+json", children: text.replaceAll("<", String.raw`\u003c`) };
}
