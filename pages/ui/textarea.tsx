import type { ComponentProps } from "react";
import { cn } from "./class-names.ts";
import { useFocusAfterSaving } from "./focus/focus-after-saving.ts";
import { fieldHygieneProps, inputVariants } from "./input.tsx";
import { longFieldClass } from "./long-field-class.ts";

type TextareaProps = ComponentProps<"textarea"> & {
  readonly code?: boolean;
  /** Stands in a small popover, whose corners it follows. */
  readonly nested?: boolean;
};

/** A field of several lines, as tall as its words. */
export function Textarea({ code = false, nested = false, className, ...rest }: TextareaProps) {
  useFocusAfterSaving(rest.disabled);
  return (
    <textarea
      className={cn(
        inputVariants(),
        "field-sizing-content h-auto min-h-20 resize-none py-2",
        code && "font-mono",
        nested && "rounded-xl",
        longFieldClass(String(rest.value).length),
        className,
      )}
      {...fieldHygieneProps}
      {...rest}
    />
  );
}
