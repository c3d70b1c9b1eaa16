import { Popover as Headless } from "@base-ui/react/popover";
import type { ComponentProps, ReactNode } from "react";
import { cn } from "./class-names.ts";
import { popupBackdropClass, popupClass, positionerClass } from "./menu.tsx";

export const Popover = Headless.Root;
export const PopoverTrigger = Headless.Trigger;

interface PopoverContentProps {
  readonly label: string;
  readonly side?: ComponentProps<typeof Headless.Positioner>["side"];
  readonly align?: ComponentProps<typeof Headless.Positioner>["align"];
  readonly className?: string;
  readonly children: ReactNode;
}

/** A small window beside its trigger, for more than a list of choices. */
export function PopoverContent({ label, side, align = "end", className, children }: PopoverContentProps) {
  return (
    <Headless.Portal>
      <Headless.Backdrop className={popupBackdropClass} />
      <Headless.Positioner side={side} align={align} sideOffset={4} className={positionerClass}>
        <Headless.Popup aria-label={label} className={cn(popupClass, className)}>
          {children}
        </Headless.Popup>
      </Headless.Positioner>
    </Headless.Portal>
  );
}
