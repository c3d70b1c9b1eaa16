import { lazyRouteComponent } from "@tanstack/react-router";
import type { ComponentType } from "react";
import type { SiteHead } from "./head.ts";

/** A public page and what it says of itself to search engines, link previews and Markdown readers. */
export interface SitePage {
  readonly title: string;
  readonly description: string;
  readonly jsonLd?: Readonly<Record<string, unknown>>;
  readonly component: ComponentType;
}

/** The route of a public page, which loads when somebody first goes there. */
export function sitePage<const Path extends string>(path: Path, load: () => Promise<SitePage>) {
  return {
    path,
    /** The address comes from the router, which knows the parents' paths. An index route ends with a slash. */
    head: async ({ match }: { readonly match: { readonly fullPath: string } }): Promise<SiteHead> => {
      const [{ title, description, jsonLd }, { siteHead }] = await Promise.all([load(), import("./head.ts")]);
      return siteHead(match.fullPath.replace(/(.)\/$/, "$1"), title, description, jsonLd);
    },
    component: sitePart(async () => (await load()).component),
  };
}

/** Whoever reads without a network must not lose the document, which the router would load anew by itself. */
export function sitePart(load: () => Promise<ComponentType>) {
  return lazyRouteComponent(async () => ({
    default: await load().catch((cause: unknown) => {
      throw new MissingPartError("A part of the page couldn’t be loaded.", { cause });
    }),
  }));
}

export class MissingPartError extends Error {}
