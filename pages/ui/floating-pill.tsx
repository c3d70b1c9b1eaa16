import { Children, type ComponentProps, type ReactNode } from "react";
import { cn } from "./class-names.ts";

/** Floats over the top edge of what it belongs to, such as the composer. */
const pill = cn(
  "absolute inset-x-0 bottom-[calc(100%+8px)] z-2 mx-auto flex h-8 w-fit max-w-4/5 items-center rounded-full",
  "bg-raised ps-3 text-sm whitespace-nowrap shadow-ui-raised pointer-coarse:h-auto pointer-coarse:min-h-11",
);

export function FloatingPill({ className, children, ...rest }: ComponentProps<"output">) {
  return (
    <output
      className={cn(pill, "animate-fade pe-3 [animation-delay:150ms] has-[button,a]:pe-1", className)}
      {...rest}
    >
      {onOneLine(children)}
    </output>
  );
}

export function FloatingPillButton({ className, children, ...rest }: ComponentProps<"button">) {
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
    >
      {onOneLine(children)}
    </button>
  );
}

/** Words too long for the pill end in an ellipsis. */
function onOneLine(children: ReactNode) {
  return Children.map(children, (child) =>
    typeof child === "string" ? <span className="min-w-0 truncate">{child}</span> : child,
  );
}

export const pillActionClass = cn(
  "film flex h-8 shrink-0 items-center rounded-full px-2 font-medium select-none pointer-coarse:h-11",
  "over:film-state-hover press:film-state-press disabled:text-fg-secondary",
);

/** A button inside a pill, as tall as the pill. */
export function PillAction({ className, ...rest }: ComponentProps<"button">) {
  return <button type="button" className={cn(pillActionClass, className)} {...rest} />;
}
