/** The public site's address, for every build. */
export const siteOrigin = "https://zumo.example";
