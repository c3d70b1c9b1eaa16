import type { ComponentProps } from "react";
import { cn } from "./class-names.ts";

/** Floats over the top edge of what it belongs to, such as the composer. */
const pill = cn(
  "absolute bottom-[calc(100%+8px)] left-1/2 z-2 flex h-8 max-w-4/5 -translate-x-1/2 items-center rounded-full",
  "bg-raised ps-3 text-sm whitespace-nowrap shadow-ui-raised pointer-coarse:h-auto pointer-coarse:min-h-11",
);

export function FloatingPill({ className, ...rest }: ComponentProps<"output">) {
  return (
    <output
      className={cn(pill, "animate-fade pe-3 [animation-delay:150ms] has-[button,a]:pe-1", className)}
      {...rest}
    />
  );
}

export function FloatingPillButton({ className, ...rest }: ComponentProps<"button">) {
  return (
    <button
      type="button"
      className={cn(
        pill,
        "animate-enter gap-1.5 pe-3 select-none max-md:max-w-3/5",
        "film absolute over:film-state-hover press:film-state-press",
        className,
      )}
      {...rest}
    />
  );
}

export const pillActionClass = cn(
  "film flex h-full shrink-0 items-center self-stretch rounded-full px-2 font-medium select-none",
  "over:film-state-hover press:film-state-press disabled:text-fg-secondary",
);

/** A button inside a pill, as tall as the pill. */
export function PillAction({ className, ...rest }: ComponentProps<"button">) {
  return <button type="button" className={cn(pillActionClass, className)} {...rest} />;
}
