/*
 * Builds the title, description and structured data for "/" from one headline and subtitle, so
 * that they agree. homeSiteHead passes them to siteHead, while the page module spreads the same
 * homeHead into its page object.
 */
import { siteOrigin } from "~/packages/agreed/site-origin.ts";
import { siteSocialLinks } from "../addresses.ts";
import { siteHead, type SiteHead } from "../head.ts";

/**
 * A change here also reaches the page's visible heading, its title and both descriptions in the
 * structured data.
 */
export const homeHeadline = {
  headline: "Hand off your creative work",
  subtitle: "Zumo edits your videos, makes your product photos and designs your ads",
} as const;

/** What “/” says of itself. On the site it leads to the home page, in the app to the chat. */
export const homeHead = {
  title: `Zumo | ${homeHeadline.headline}`,
  description: homeHeadline.subtitle,
  jsonLd: {
    "@graph": [
      {
        "@type": "Organization",
        name: "Zumo",
        url: siteOrigin,
        description: homeHeadline.subtitle,
        sameAs: siteSocialLinks.map(({ href }) => href),
      },
      {
        "@type": "SoftwareApplication",
        name: "Zumo",
        url: siteOrigin,
        description: homeHeadline.subtitle,
        applicationCategory: "MultimediaApplication",
        operatingSystem: "macOS, iOS",
        offers: { "@type": "Offer", price: "0", priceCurrency: "USD" },
      },
    ],
  },
} as const;

export function homeSiteHead(): SiteHead {
  return siteHead("/", homeHead.title, homeHead.description, homeHead.jsonLd);
}
