/**
 * Pairs each social profile's label with its address, as read-only literals.
 */
export const siteSocialLinks = [
  { label: "X", href: "https://x.com/zumo" },
  { label: "Instagram", href: "https://www.instagram.com/getzumo" },
  { label: "GitHub", href: "https://github.com/zumo-hq" },
] as const;
