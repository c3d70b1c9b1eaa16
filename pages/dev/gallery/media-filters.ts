/**
 * Ties the filter's allowed values to the options offered for them.
 */
export type MediaFilter = "all" | "images" | "video";

/**
 * The counts are fixed numbers: 4 images and 2 videos make 6.
 */
export const mediaFilters = [
  { value: "all", label: "All", count: 6 },
  { value: "images", label: "Images", count: 4 },
  { value: "video", label: "Video", count: 2 },
] as const;
