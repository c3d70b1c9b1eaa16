/** The people the public site speaks to, in the order it names them. */
export const siteAudiences = {
  creators: {
    name: "Creators",
    to: "/for/creators",
    tagline: "Studio Scale Production",
    description:
      "Studio production on tap. Zumo agents create images, edit films, and build 3D scenes from your ideas, references, and files.",
  },
  marketers: {
    name: "Marketers",
    to: "/for/marketers",
    tagline: "Frontier Marketing Org",
    description:
      "Build your Frontier Marketing Org with Zumo. Agents turn your brand and product knowledge into campaigns, films for each account, and production workflows you can run again.",
  },
  agencies: {
    name: "Agencies",
    to: "/for/agencies",
    tagline: "Win for Every Client",
    description:
      "Bring a production team to every client brief. Create campaigns, keep each client’s files together, and review the work with Zumo.",
  },
  studios: {
    name: "Studios",
    to: "/for/studios",
    tagline: "Build Worlds Together",
    description:
      "Build your world with Zumo. Agents turn references and concepts into characters, environments, 3D scenes, and films.",
  },
  brands: {
    name: "Brands",
    to: "/for/brands",
    tagline: "Create your Content Factory",
    description:
      "Build your content factory with Zumo. Agents turn your catalog and brand direction into product imagery, films, and content for every channel.",
  },
  developers: {
    name: "Developers",
    to: "/for/developers",
    tagline: "Creative Agent API",
    description:
      "Build creative production into your product with the Zumo API. Agents use real tools and cloud computers to turn a brief and source files into finished work.",
  },
} as const;

/**
 * The union of the keys above, from "creators" to "developers". Because it is derived, a new entry
 * widens it at once, and looking up siteAudiences with an Audience can't miss. A new entry doesn't
 * make a page, though: the page table lists each address under /for/ by hand and takes only the
 * description from here. Until an entry is added there, a lookup of the new address in that table
 * throws. Renaming a key is caught by the compiler wherever it is used by name.
 */
export type Audience = keyof typeof siteAudiences;
