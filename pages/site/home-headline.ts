/**
 * Holds one headline and its subtitle as literal, read-only strings.
 */
export const homeHeadline = {
  headline: "Hand off your creative work",
  subtitle: "Zumo edits your videos, makes your product photos and designs your ads",
} as const;
