/** Which parts of the public site this build has. It imports nothing, so that anything may ask. */
export const siteFlags: {
  readonly products: boolean;
  readonly madeForYou: boolean;
  readonly research: boolean;
  readonly downloads: boolean;
  readonly staffBuilds: boolean;
  readonly googleAnalyticsId?: string;
} = { products: false, madeForYou: false, research: false, downloads: false, staffBuilds: false };
