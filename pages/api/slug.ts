import { longestHandle } from "~/packages/agreed/limits.ts";

/** A name as a handle. A trailing hyphen stays, so that a name can be typed on. */
export function slugify(text: string, longest = longestHandle): string {
  return text
    .normalize("NFKD")
    .replace(/\p{M}/gu, "")
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-+/, "")
    .slice(0, longest);
}

export function trimTrailingHyphens(text: string): string {
  return text.replace(/-+$/, "");
}
