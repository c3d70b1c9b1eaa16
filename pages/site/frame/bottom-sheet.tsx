/*
 * Wraps the drawer of Base UI as a sheet at the bottom of the screen. The root holds the open
 * state, a trigger can open it, and BottomSheet draws the backdrop, the panel, a close button and
 * a scrolling body in a portal.
 */
import { Drawer } from "@base-ui/react/drawer";
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { dialogBackdropClass } from "~/pages/ui/dialog.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";

/** A sheet is opened from its root, in which it stands beside its trigger. */
export const BottomSheetRoot = Drawer.Root;
export const BottomSheetTrigger = Drawer.Trigger;

interface BottomSheetProps {
  /**
   * Names the dialog for screen readers; on screen it is hidden, and a small bar takes its place.
   */
  readonly title: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** Rises from the foot of the screen, and goes when it is pulled down. */
export function BottomSheet({ title, className, children }: BottomSheetProps) {
  // While a finger drags, the panel follows the swipe variable with transitions off, so it doesn't
  // lag. At the start and end it is shifted by its full height, which makes it slide. The body's
  // min-h-0 lets it scroll inside the 75dvh limit.
  return (
    <Drawer.Portal>
      <Drawer.Backdrop className={dialogBackdropClass} />
      <Drawer.Viewport className="fixed inset-x-0 top-(--safe-area-top) bottom-0 z-dialog flex items-end justify-center pt-8">
        <Drawer.Popup
          className={cn(
            "flex max-h-[75dvh] w-full max-w-md flex-col rounded-t-3xl bg-dialog text-fg shadow-ui-dialog",
            "translate-y-(--drawer-swipe-movement-y) transition-[translate] duration-base",
            "data-ending-style:translate-y-full data-starting-style:translate-y-full",
            "data-swiping:transition-none data-swiping:select-none",
            className,
          )}
        >
          <div className="relative grid h-12 shrink-0 place-items-center">
            <span aria-hidden className="h-1 w-8 rounded-full bg-line-strong" />
            <Drawer.Title className="sr-only">{title}</Drawer.Title>
            <span className="absolute end-3 top-2">
              <Drawer.Close render={<CloseButton round />} />
            </span>
          </div>
          <Drawer.Content className="min-h-0 overflow-y-auto overscroll-contain px-4">
            {children}
            <div aria-hidden className="h-[calc(var(--safe-area-bottom)+16px)]" />
          </Drawer.Content>
        </Drawer.Popup>
      </Drawer.Viewport>
    </Drawer.Portal>
  );
}
