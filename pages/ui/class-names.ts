import { type ClassValue, clsx } from "clsx";
import { extendTailwindMerge } from "tailwind-merge";

const colors = [
  "stage sidebar canvas panel card raised control overlay dialog inverse tooltip white on-white",
  "scrim scrim-strong sheen field group fill fill-strong state-hover state-press state-selected",
  "line-subtle line line-strong fg fg-secondary fg-tertiary fg-disabled fg-inverse",
  "accent accent-tint accent-fg danger danger-tint danger-fg success success-tint success-fg",
  "warning warning-tint warning-fg premium premium-tint premium-fg",
  "sketch-faint sketch-fill sketch-tint shadow-drop checker-a checker-b",
  "media-scrim on-media media-guide media-guide-edge paper paper-black paper-check",
  "tone-0 tone-1 tone-2 tone-3 tone-4 on-tone",
  "tone-0-tint tone-1-tint tone-2-tint tone-3-tint tone-4-tint",
  "app-0 app-1 app-2 app-3 app-4 on-app app-gloss app-rim",
  "cover-0 cover-1 cover-2 cover-3 cover-4 cover-5 cover-6 cover-7",
  "drive-base drive-base-shade drive-slot drive-light",
].flatMap((names) => names.split(" "));

const shadows =
  "card raised-bare raised overlay dialog-bare dialog float app-key edge selected media-edge on-media autofill"
    .split(" ")
    .map((name) => `ui-${name}`);

const isNumber = (value: string) => !Number.isNaN(Number(value));

const merge = extendTailwindMerge<"film" | "reach">({
  override: { theme: { color: [...colors, "transparent", "current", "inherit"] } },
  extend: {
    theme: {
      shadow: shadows,
      "drop-shadow": ["ui-overlay"],
      animate: ["enter", "arrive", "fade", "alive", "bob", "write", "thinking"],
    },
    classGroups: {
      "font-size": [{ text: ["hero", "page-title", "section", "row-title", "meta", "group-label"] }],
      "font-weight": [{ font: ["book"] }],
      film: [{ film: colors }],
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
