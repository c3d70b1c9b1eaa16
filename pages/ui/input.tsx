/*
 * Draws the app's text field, plain or as a search field with an icon and room for something at
 * its end. Variant, size and shape become classes through `inputVariants`, and the remaining props
 * go to the native `input`. Both forms spread the caller's props after the hygiene props, so the
 * caller's win. A search field starts from those hygiene props in any case, while a plain one asks
 * `hygieneFor`, which drops them when `autoComplete` names something to fill in.
 */
import type { ComponentProps, ReactNode } from "react";
import { classVariants } from "./button.tsx";
import { cn } from "./class-names.ts";
import { useFocusAfterSaving } from "./focus/focus-after-saving.ts";
import { iconSize, SearchIcon } from "./icons.tsx";

export const inputVariants = classVariants(
  cn(
    "w-full min-w-0 appearance-none rounded-lg bg-field px-3 text-sm text-fg transition-[background-color,box-shadow]",
    "aria-invalid:inset-ring aria-invalid:inset-ring-danger disabled:opacity-50",
  ),
  {
    variants: {
      variant: {
        default: "",
        search: "[&::-webkit-search-cancel-button]:hidden",
      },
      size: {
        sm: "h-8 pointer-coarse:h-11",
        md: "h-(--control-h)",
        lg: "h-11 rounded-xl px-4 text-base",
      },
      shape: { default: "", pill: "rounded-full px-4" },
    },
    defaultVariants: { variant: "default", size: "md", shape: "default" },
  },
);

/** For fields of free text: password managers and the browser's own memory keep out. */
export const fieldHygieneProps = {
  autoComplete: "off",
  "data-1p-ignore": "true",
  "data-bwignore": "true",
  "data-form-type": "other",
  "data-lpignore": "true",
} as const;

/**
 * The native `size` is a number, so it is left out to make way for the named sizes.
 */
type InputProps = Omit<ComponentProps<"input">, "size"> & {
  readonly variant?: "default" | "search";
  readonly size?: "sm" | "md" | "lg";
  readonly shape?: "default" | "pill";
  /** Stands at the end of a search field. */
  readonly end?: ReactNode;
};

export function Input({
  variant = "default",
  size = "md",
  shape = "default",
  end,
  className,
  ...rest
}: InputProps) {
  useFocusAfterSaving(rest.disabled);
  const look = inputVariants({ variant, size, shape });
  if (variant === "search") {
    // `className` goes to the wrapper here, not to the `input`, since the icon and `end` are
    // placed against the wrapper. `ps-10` and `pe-10` keep the text clear of them.
    return (
      <div className={cn("relative flex min-w-0 items-center", className)}>
        <SearchIcon
          size={iconSize.md}
          aria-hidden
          className={cn(
            "pointer-events-none absolute text-fg-tertiary",
            size === "lg" ? "start-4" : "start-3",
          )}
        />
        <input
          type="search"
          className={cn(look, "ps-10", end !== undefined && "pe-10")}
          {...fieldHygieneProps}
          {...rest}
        />
        {end !== undefined && <span className="absolute end-1 flex items-center">{end}</span>}
      </div>
    );
  }
  // With `autoComplete="email"` this is undefined: the spread adds nothing, and the autofill class
  // is set instead.
  const hygiene = hygieneFor(rest.autoComplete);
  return (
    <input
      className={cn(look, !hygiene && "autofill:shadow-ui-autofill", className)}
      {...hygiene}
      {...rest}
    />
  );
}

/** A field that names what the browser may fill in gets no barrier, but keeps the app's own colours. */
function hygieneFor(autoComplete: string | undefined) {
  return autoComplete === undefined || autoComplete === "off" ? fieldHygieneProps : undefined;
}
