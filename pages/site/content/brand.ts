/** What press and partners may use, and the words and colours that belong to it. */

export const brandLogos = [
  {
    title: "Red wordmark",
    description: "The primary logo, for light backgrounds.",
    preview: "Zumo-Logo-Red.svg",
    background: "bg-canvas",
    size: "w-3/5",
    files: [
      { label: "SVG", file: "Zumo-Logo-Red.svg" },
      { label: "PNG", file: "Zumo-Logo-Red.png" },
    ],
  },
  {
    title: "White wordmark",
    description: "Use on red or dark backgrounds.",
    preview: "Zumo-Logo-White.svg",
    // Dark in both schemes, as the logo on it is white in both.
    background: "scheme-light bg-inverse",
    size: "w-3/5",
    files: [
      { label: "SVG", file: "Zumo-Logo-White.svg" },
      { label: "PNG", file: "Zumo-Logo-White.png" },
    ],
  },
  {
    title: "App icon",
    description: "The compact mark for small spaces.",
    preview: "Zumo-Favicon.svg",
    background: "bg-fill",
    size: "size-24",
    files: [
      { label: "SVG", file: "Zumo-Favicon.svg" },
      { label: "PNG", file: "Zumo-Favicon.png" },
    ],
  },
  {
    title: "Social avatars",
    description: "Ready-to-use profile images for X and Instagram.",
    preview: "Zumo-Favicon-X.png",
    background: "bg-fill",
    size: "size-28 rounded-full",
    files: [
      { label: "X PNG", file: "Zumo-Favicon-X.png" },
      { label: "Instagram PNG", file: "Zumo-Favicon-Instagram.png" },
    ],
  },
] as const;

/**
 * The value is used as a CSS background and also printed as text, so it must be a valid CSS color
 * in the form that readers should copy. The name is the React key of its swatch.
 */
export const brandColors = [
  { name: "Zumo Red", value: "#F82937" },
  { name: "Ink", value: "#070707" },
  { name: "White", value: "#FFFFFF" },
] as const;

/**
 * Plain text, since it goes to the clipboard as it stands as well as onto the page. Markup would
 * show up literally in both.
 */
export const brandDescription =
  "Zumo gives everyone on a team their own creative agent, which makes videos, images and music, and builds 3D scenes, from the team’s files.";

/**
 * Paths within the app, rendered with the router's Link. Because of "as const" they keep their
 * literal types, so they can be checked against the known routes.
 */
export const officialPages = [
  { label: "Website", to: "/" },
  { label: "Documentation", to: "/docs" },
  { label: "Changelog", to: "/changelog" },
] as const;

/**
 * Looked up by the label of a social link, so the keys must match those labels exactly, including
 * case.
 */
export const socialHandles = { X: "@zumo", Instagram: "@getzumo", GitHub: "zumo-hq" } as const;
