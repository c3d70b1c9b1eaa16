/*
 * Draws a small label whose colours and height come from one table of variants. Badge passes its
 * tone, size and className to the function that classVariants makes from that table, and puts the
 * result on a span along with the remaining props.
 */
import type { VariantProps } from "class-variance-authority";
import type { ComponentProps } from "react";
import { classVariants } from "./button.tsx";

/**
 * The last five tones carry their own rounded-sm, which comes after the base's rounded-full and so
 * replaces it.
 */
const badgeVariants = classVariants(
  "inline-flex w-fit shrink-0 items-center rounded-full text-xs font-medium whitespace-nowrap select-none",
  {
    variants: {
      tone: {
        neutral: "bg-fill text-fg-secondary",
        accent: "bg-accent-tint text-accent-fg",
        success: "bg-success-tint text-success-fg",
        warning:
          "bg-warning-tint text-warning-fg before:size-1.5 before:shrink-0 before:rounded-full before:bg-warning before:content-['']",
        danger: "bg-danger-tint text-danger-fg",
        premium: "bg-premium-tint text-premium-fg",
        outline: "text-fg-secondary shadow-ui-edge",
        solid: "bg-accent text-white",
        scrim: "bg-paper-black/60 text-on-media",
        lilac: "rounded-sm bg-tone-0-tint text-fg",
        sky: "rounded-sm bg-tone-1-tint text-fg",
        sage: "rounded-sm bg-tone-2-tint text-fg",
        peach: "rounded-sm bg-tone-3-tint text-fg",
        sand: "rounded-sm bg-tone-4-tint text-fg",
      },
      size: {
        md: "h-(--badge-h) gap-1 px-2 [&_.lucide:not([class*='size-'])]:size-3",
        lg: "h-(--chip-h) gap-1.5 px-3 [&_.lucide:not([class*='size-'])]:size-3.5",
      },
    },
    defaultVariants: { tone: "neutral", size: "md" },
  },
);

/**
 * Derived from the table, so a tone added there is accepted by Badge without another edit.
 */
type BadgeOptions = VariantProps<typeof badgeVariants>;

interface BadgeProps extends ComponentProps<"span"> {
  readonly tone?: NonNullable<BadgeOptions["tone"]>;
  readonly size?: NonNullable<BadgeOptions["size"]>;
}

/** A status in a word or two. */
export function Badge({ tone, size, className, ...rest }: BadgeProps) {
  // An undefined tone or size falls back to neutral or md.
  return <span className={badgeVariants({ tone, size, className })} {...rest} />;
}
