/*
 * Draws single chips and rows of chips of which one is chosen, both from the same set of classes.
 * The rows add the pressable classes, which read the aria-pressed attribute that Base UI's toggles
 * set. A row keeps no choice of its own: a press goes out through onValueChange, and the chips
 * change once the caller passes the new value back in.
 */
import { Toggle } from "@base-ui/react/toggle";
import { ToggleGroup } from "@base-ui/react/toggle-group";
import type { VariantProps } from "class-variance-authority";
import type { ComponentProps, ReactNode } from "react";
import { classVariants } from "./button.tsx";
import { cn } from "./class-names.ts";

/** Icons that the caller hasn't sized take the chip's size. */
const smallIcons = "[&_.lucide:not([class*='size-'])]:size-3.5";

/**
 * Hover colours are limited to chips that aren't pressed, or they would compete with the inverse
 * background of the chosen one. Touch screens get a minimum height of 44px whatever the variant's
 * own height.
 */
export const chipVariants = classVariants(
  cn(
    "inline-flex max-w-full shrink-0 items-center gap-1.5 rounded-full whitespace-nowrap tabular-nums",
    "[&>img:first-child]:-ms-1 [&>img:first-child]:size-4 [&>img:first-child]:rounded-sm [&>img:first-child]:object-cover",
  ),
  {
    variants: {
      variant: {
        neutral: cn("h-(--chip-h) bg-fill px-3 text-xs font-medium", smallIcons),
        outline: cn("h-(--chip-h) px-3 text-xs font-medium shadow-ui-edge", smallIcons),
        "on-fill": cn("h-(--chip-h) bg-card px-3 text-sm font-book shadow-ui-edge", smallIcons),
        tag: "h-4.5 gap-1 bg-fill px-1.5 text-xs font-medium text-fg-secondary",
        "on-media": cn(
          "h-5 gap-1 bg-media-scrim px-2 text-xs font-medium text-on-media backdrop-blur-sm",
          "[&_.lucide:not([class*='size-'])]:size-3",
        ),
      },
      pressable: {
        true: cn(
          "cursor-pointer transition-colors pointer-coarse:min-h-11",
          "not-aria-pressed:over:bg-fill-strong aria-expanded:bg-fill-strong data-popup-open:bg-fill-strong",
          "aria-pressed:bg-inverse aria-pressed:text-fg-inverse",
        ),
      },
    },
    defaultVariants: { variant: "neutral" },
  },
);

type ChipVariant = NonNullable<VariantProps<typeof chipVariants>["variant"]>;

interface ChipProps extends ComponentProps<"span"> {
  readonly variant?: ChipVariant;
}

/** A value, a tag or a file's name, in one line. */
export function Chip({ variant, className, children, ...rest }: ChipProps) {
  // Bare text in a flex container can't be cut with an ellipsis, so a string gets an element of
  // its own. Other children, a number or a mix of text and nodes among them, are left as they are
  // and must see to their own cutting.
  return (
    <span className={chipVariants({ variant, className })} {...rest}>
      {typeof children === "string" ? <span className="truncate">{children}</span> : children}
    </span>
  );
}

/** A number after a chip's label. */
function ChipCount({ children }: { readonly children: ReactNode }) {
  // The secondary colour is meant for light chips; inside a pressed one the count follows the
  // inverse text instead.
  return <span className="text-fg-secondary in-aria-pressed:text-fg-inverse/70">{children}</span>;
}

interface ChipGroupProps<Value extends string> {
  readonly value: Value;
  readonly onValueChange: (value: Value) => void;
  /**
   * Values must be unique, since each is both the React key and what the toggle reports. A count
   * of 0 is shown; leaving it out hides it.
   */
  readonly items: readonly { readonly value: Value; readonly label: ReactNode; readonly count?: number }[];
  readonly variant?: ChipVariant;
  readonly className?: string;
  readonly "aria-label": string;
}

/** A row of chips of which one is chosen. Pressing that one again changes nothing. */
export function ChipGroup<Value extends string>({
  value,
  onValueChange,
  items,
  variant,
  className,
  "aria-label": label,
}: ChipGroupProps<Value>) {
  return (
    <ToggleGroup
      aria-label={label}
      value={[value]}
      onValueChange={([next]) => {
        // The group reports the list of pressed values. With "a" chosen, pressing "b" gives ["b"]
        // and is passed on, while pressing "a" gives an empty list, so next is undefined and the
        // caller's value keeps "a" pressed.
        if (next !== undefined) onValueChange(next);
      }}
      className={cn("flex gap-2 overflow-x-auto [scrollbar-width:none]", className)}
    >
      {items.map((item) => (
        <Toggle key={item.value} value={item.value} className={chipVariants({ variant, pressable: true })}>
          {item.label}
          {item.count !== undefined && <ChipCount>{item.count}</ChipCount>}
        </Toggle>
      ))}
    </ToggleGroup>
  );
}
