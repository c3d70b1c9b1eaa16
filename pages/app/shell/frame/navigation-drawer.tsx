import { Dialog } from "@base-ui/react/dialog";
import type { ReactElement, ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { dialogBackdropClass } from "~/pages/ui/dialog.tsx";
import { noteOpener } from "~/pages/ui/focus/opener.ts";

interface NavigationDrawerProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly title: string;
  /** What it is, for assistive technology. */
  readonly description: string;
  readonly trigger: ReactElement;
  readonly children: ReactNode;
}

/** The sidebar of a window that has no room for one: it slides in from the left. */
export function NavigationDrawer({
  open,
  onOpenChange,
  title,
  description,
  trigger,
  children,
}: NavigationDrawerProps) {
  return (
    <Dialog.Root open={open} onOpenChange={(next) => onOpenChange(next)}>
      <Dialog.Trigger render={trigger} />
      <Dialog.Portal>
        <Dialog.Backdrop className={cn(dialogBackdropClass, "bg-scrim")} />
        <Dialog.Popup
          ref={noteOpener}
          // Whoever goes somewhere from here wants to see it. What opens from here in turn is heard, too.
          onClick={({ target }) => {
            if (target instanceof Element && target.closest("a[href]")) onOpenChange(false);
          }}
          className={cn(
            "fixed inset-y-0 start-0 z-dialog flex w-[min(300px,calc(100vw-48px))] flex-col bg-sidebar text-fg",
            "shadow-ui-dialog transition-[translate] duration-base",
            "data-ending-style:-translate-x-full data-starting-style:-translate-x-full",
          )}
        >
          <Dialog.Title className="sr-only">{title}</Dialog.Title>
          <Dialog.Description className="sr-only">{description}</Dialog.Description>
          {children}
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
