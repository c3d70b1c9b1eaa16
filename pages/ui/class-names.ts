/*
 * Teaches tailwind-merge the theme's own names, so that cn can tell which classes conflict.
 * Without the font sizes listed here, text-meta would pass for a colour and be dropped before
 * text-fg-secondary.
 */
import { type ClassValue, clsx } from "clsx";
import { extendTailwindMerge } from "tailwind-merge";

const isAny = () => true;
const isNumber = (value: string) => !Number.isNaN(Number(value));
/**
 * Shadow colours share the shadow- prefix, so accepting any name would mistake them for shadows.
 */
const isOwnShadow = (value: string) => value.startsWith("ui-");

const merge = extendTailwindMerge<"film" | "reach">({
  extend: {
    theme: { shadow: [isOwnShadow], "drop-shadow": [isOwnShadow], animate: [isAny] },
    classGroups: {
      "font-size": [{ text: ["hero", "page-title", "section", "row-title", "meta", "group-label"] }],
      "font-weight": [{ font: ["book"] }],
      film: [{ film: [isAny] }],
      reach: [{ reach: [isNumber] }],
      duration: [{ duration: ["fast", "base", "slow"] }],
      z: [{ z: ["backdrop", "dialog", "popup", "toast", "drag"] }],
    },
  },
});

/** Joins class lists; where two classes set the same thing, the later one wins. */
export function cn(...classes: readonly ClassValue[]): string {
  return merge(clsx(classes));
}
