/** Which parts of the public site this build has. It imports nothing, so that anything may ask. */
export const siteFlags = {
  /** The pages of the product, its API, its connection for other agents and its cloud. */
  products: has("products"),
  /** A page for each kind of customer. */
  madeForYou: has("madeForYou"),
  research: has("research"),
  /** Whether anybody may download the app; otherwise one asks for an invitation. */
  downloads: has("downloads"),
  /** Downloads lead to the builds for people who work on the app. */
  staffBuilds: has("staffBuilds"),
  /** Names the website to the service that measures its visits; visitors are asked first. Empty for none. */
  googleAnalyticsId: __SITE_ANALYTICS_ID__,
} as const;

function has(part: string): boolean {
  return __SITE_PARTS__.includes(part);
}
