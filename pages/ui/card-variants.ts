import { classVariants } from "./button.tsx";
import { cn } from "./class-names.ts";

/** A framed column whose children can ask how wide it is. */
const column = "@container flex flex-col gap-2 overflow-hidden p-(--card-pad)";

/**
 * Box adds no class of its own, and neither box nor unfolded makes a size container. The compound
 * entry gives the framed variants the edge shadow when the surface is card.
 */
export const cardVariants = classVariants("rounded-2xl", {
  variants: {
    surface: {
      card: "bg-card shadow-ui-card",
      flat: "bg-card shadow-ui-edge",
      plain: "shadow-ui-edge",
      none: "",
    },
    padding: { none: "", sm: "p-3", default: "p-(--card-pad)" },
    variant: {
      box: "",
      result: column,
      run: column,
      template: column,
      ui: "@container flex items-center gap-3 overflow-hidden p-2 pe-3",
      flush: "@container flex flex-col gap-3",
      unfolded: "flex flex-col gap-2 rounded-3xl p-4",
    },
    pressable: {
      true: cn(
        "film cursor-pointer text-start transition-shadow duration-base",
        "over:film-state-hover data-popup-open:film-state-hover",
        "disabled:cursor-default data-disabled:cursor-default",
        "aria-[current=true]:shadow-[inset_0_0_0_1px_var(--ui-fg-tertiary)]",
        "aria-checked:shadow-ui-selected aria-pressed:shadow-ui-selected",
      ),
    },
  },
  compoundVariants: [
    { surface: "card", variant: ["result", "run", "template", "ui"], class: "shadow-ui-edge" },
  ],
  defaultVariants: { surface: "card", padding: "default", variant: "box" },
});
