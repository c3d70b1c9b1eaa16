import { Popover as Headless } from "@base-ui/react/popover";
import type { ComponentProps, ReactNode } from "react";
import { cn } from "./class-names.ts";
import { noteOpener } from "./focus/opener.ts";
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
  /** Keeps it inside an element: over its anchor if it stands below it and has no room, and never below one that it stands above. */
  readonly within?: Element | null;
  /** Makes it a sheet along the lower edge, as it is in small windows anyway. */
  readonly sheet?: boolean;
  /** What is pressed beside it hears the press, too. */
  readonly passThrough?: boolean;
  readonly initialFocus?: ComponentProps<typeof Headless.Popup>["initialFocus"];
  readonly finalFocus?: ComponentProps<typeof Headless.Popup>["finalFocus"];
  readonly className?: string;
  readonly children: ReactNode;
}

const sheetPositionerClass = cn("fixed! inset-x-0! top-auto! bottom-0! transform-none!");
const sheetClass = cn(
  "max-h-[70dvh] w-full! sheet p-3 data-ending-style:translate-y-full data-starting-style:translate-y-full",
);

/** A small window beside its trigger, for more than a list of choices. */
export function PopoverContent({
  label,
  side,
  align = "end",
  anchor,
  distance = 4,
  within,
  sheet = false,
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
        {...(within && {
          collisionBoundary: within,
          collisionPadding: 10,
          collisionAvoidance: {
            side: side === "top" ? "none" : "shift",
            align: "shift",
            fallbackAxisSide: "none",
          },
        })}
        className={cn(positionerClass, sheet && sheetPositionerClass)}
      >
        <Headless.Popup
          ref={noteOpener}
          aria-label={label}
          initialFocus={initialFocus}
          finalFocus={finalFocus}
          className={cn(popupClass, className, sheet && sheetClass)}
        >
          {children}
        </Headless.Popup>
      </Headless.Positioner>
    </Headless.Portal>
  );
}
