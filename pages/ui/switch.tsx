import { Switch as Headless } from "@base-ui/react/switch";
import type { ComponentProps } from "react";
import { cn } from "./class-names.ts";

type SwitchProps = Omit<ComponentProps<typeof Headless.Root>, "className"> & {
  readonly size?: "sm" | "md";
  readonly className?: string;
};

export function Switch({ size = "md", className, ...rest }: SwitchProps) {
  return (
    <Headless.Root
      data-slot="switch"
      className={cn(
        "film inline-flex shrink-0 rounded-full bg-fill-strong p-0.5 transition-colors data-checked:bg-accent",
        "over:film-state-hover press:film-state-press",
        "data-disabled:data-disabled:opacity-50 pointer-coarse:reach-3",
        size === "sm" ? "h-5 w-8" : "h-6 w-10",
        className,
      )}
      {...rest}
    >
      <Headless.Thumb
        className={cn(
          "aspect-square h-full rounded-full bg-white shadow-ui-card transition-[translate]",
          size === "sm" ? "data-checked:translate-x-3" : "data-checked:translate-x-4",
        )}
      />
    </Headless.Root>
  );
}
