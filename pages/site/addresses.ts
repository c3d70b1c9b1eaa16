/** The public site's address, which canonical links and structured data are built from. */
export const siteOrigin = "https://zumo.example";

export const siteSocialLinks = [
  { label: "X", href: "https://x.com/zumo" },
  { label: "Instagram", href: "https://www.instagram.com/getzumo" },
  { label: "GitHub", href: "https://github.com/zumo-hq" },
] as const;
