import { Popover as Headless } from "@base-ui/react/popover";
import type { ComponentProps, ReactNode } from "react";
import { cn } from "./class-names.ts";
import { popupBackdropClass, popupClass, positionerClass } from "./menu.tsx";

export const Popover = Headless.Root;
export const PopoverTrigger = Headless.Trigger;

type PositionerProps = ComponentProps<typeof Headless.Positioner>;

interface PopoverContentProps {
  readonly label: string;
  readonly side?: PositionerProps["side"];
  readonly align?: PositionerProps["align"];
  /** What it stands beside when it has no trigger. */
  readonly anchor?: PositionerProps["anchor"];
  /** In pixels. */
  readonly distance?: number;
  /** What is pressed beside it hears the press, too. */
  readonly passThrough?: boolean;
  readonly initialFocus?: ComponentProps<typeof Headless.Popup>["initialFocus"];
  readonly finalFocus?: ComponentProps<typeof Headless.Popup>["finalFocus"];
  readonly className?: string;
  readonly children: ReactNode;
}

/** A small window beside its trigger, for more than a list of choices. */
export function PopoverContent({
  label,
  side,
  align = "end",
  anchor,
  distance = 4,
  passThrough = false,
  initialFocus,
  finalFocus,
  className,
  children,
}: PopoverContentProps) {
  return (
    <Headless.Portal>
      {!passThrough && <Headless.Backdrop className={popupBackdropClass} />}
      <Headless.Positioner
        side={side}
        align={align}
        anchor={anchor}
        sideOffset={distance}
        className={positionerClass}
      >
        <Headless.Popup
          aria-label={label}
          initialFocus={initialFocus}
          finalFocus={finalFocus}
          className={cn(popupClass, className)}
        >
          {children}
        </Headless.Popup>
      </Headless.Positioner>
    </Headless.Portal>
  );
}
