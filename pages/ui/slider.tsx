import { Slider as Headless } from "@base-ui/react/slider";
import type { ComponentProps } from "react";
import { cn } from "./class-names.ts";

type SliderProps = Omit<
  ComponentProps<typeof Headless.Root<number>>,
  "className" | "onValueChange" | "children"
> & {
  readonly label: string;
  /** What is read out in place of the bare number. */
  readonly valueText?: string;
  readonly className?: string;
  readonly onValueChange?: (value: number) => void;
};

/** A short slider for toolbars. The thumb's ring takes the colour of what lies beneath: "--slider-surface". */
export function Slider({ label, valueText, className, onValueChange, ...rest }: SliderProps) {
  return (
    <Headless.Root
      className={cn("inline-flex h-5 w-20 data-disabled:opacity-50", className)}
      onValueChange={(value) => onValueChange?.(value)}
      thumbAlignment="edge"
      {...rest}
    >
      <Headless.Control className="relative flex w-full items-center select-none pointer-coarse:reach-3">
        <Headless.Track className="h-1 w-full rounded-full bg-fill-strong">
          <Headless.Indicator className="rounded-full bg-fg" />
          <Headless.Thumb
            aria-label={label}
            getAriaValueText={valueText === undefined ? undefined : () => valueText}
            className="size-3 rounded-full bg-fg shadow-[0_0_0_2px_var(--slider-surface,var(--ui-raised))]"
          />
        </Headless.Track>
      </Headless.Control>
    </Headless.Root>
  );
}
