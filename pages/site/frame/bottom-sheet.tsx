import { Dialog } from "@base-ui/react/dialog";
import { type PointerEvent, type ReactNode, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { dialogBackdropClass } from "~/pages/ui/dialog.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";

/** A sheet is opened from its root, in which it stands beside its trigger. */
export const BottomSheetRoot = Dialog.Root;
export const BottomSheetTrigger = Dialog.Trigger;

/** A sheet that is let go further down than this leaves. */
const farthestReturnPx = 80;

interface BottomSheetProps {
  readonly title: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** Rises from the foot of the screen, and goes when it is pulled down. */
export function BottomSheet({ title, className, children }: BottomSheetProps) {
  const closeButton = useRef<HTMLButtonElement>(null);
  const { pulledPx, pullProps } = usePull(() => closeButton.current?.click());
  return (
    <Dialog.Portal>
      <Dialog.Backdrop className={dialogBackdropClass} />
      <Dialog.Viewport className="fixed inset-x-0 top-(--safe-area-top) bottom-0 z-dialog flex items-end justify-center pt-8">
        <Dialog.Popup
          style={pulledPx === undefined ? undefined : { translate: `0 ${pulledPx}px` }}
          className={cn(
            "flex max-h-[75dvh] w-full max-w-md flex-col rounded-t-3xl bg-dialog text-fg shadow-ui-dialog",
            "transition-[translate] duration-base data-ending-style:translate-y-full data-starting-style:translate-y-full",
            pulledPx !== undefined && "transition-none select-none",
            className,
          )}
        >
          <div className="relative h-12 shrink-0">
            <div {...pullProps} className="grid size-full touch-none place-items-center">
              <span aria-hidden className="h-1 w-8 rounded-full bg-line-strong" />
            </div>
            <Dialog.Title className="sr-only">{title}</Dialog.Title>
            <span className="absolute end-3 top-2">
              <Dialog.Close ref={closeButton} render={<CloseButton round />} />
            </span>
          </div>
          <div className="min-h-0 overflow-y-auto overscroll-contain px-4">
            {children}
            <div aria-hidden className="h-[calc(var(--safe-area-bottom)+16px)]" />
          </div>
        </Dialog.Popup>
      </Dialog.Viewport>
    </Dialog.Portal>
  );
}

function usePull(onLeave: () => void) {
  const start = useRef(0);
  const [pulledPx, setPulledPx] = useState<number>();
  const end = () => setPulledPx(undefined);
  return {
    pulledPx,
    pullProps: {
      onPointerDown: (event: PointerEvent<HTMLElement>) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        start.current = event.clientY;
        setPulledPx(0);
      },
      onPointerMove: (event: PointerEvent) => {
        if (pulledPx !== undefined) setPulledPx(Math.max(0, event.clientY - start.current));
      },
      onPointerUp: () => {
        end();
        if (pulledPx !== undefined && pulledPx > farthestReturnPx) onLeave();
      },
      onPointerCancel: end,
    },
  };
}
