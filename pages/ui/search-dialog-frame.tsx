import { Dialog } from "@base-ui/react/dialog";
import type { ComponentProps, ReactNode, RefCallback } from "react";
import { cn } from "./class-names.ts";
import { dialogBackdropClass } from "./dialog.tsx";
import { useReturningFocus } from "./focus/opener.ts";
import { iconSize, SearchIcon } from "./icons.tsx";

/** The line that a list is searched with. */
export const searchInputClass = "h-13 min-w-0 flex-1 bg-transparent text-base text-fg";

interface SearchDialogFrameProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** For assistive technology. */
  readonly title: string;
  readonly input: ReactNode;
  readonly popup?: RefCallback<HTMLDivElement>;
  readonly finalFocus?: ComponentProps<typeof Dialog.Popup>["finalFocus"];
  readonly children: ReactNode;
}

/** A window near the top whose first line searches what stands below it. */
export function SearchDialogFrame({
  open,
  onOpenChange,
  title,
  input,
  popup,
  finalFocus,
  children,
}: SearchDialogFrameProps) {
  const focus = useReturningFocus(open, finalFocus);
  return (
    <Dialog.Root
      open={open}
      onOpenChange={(next, details) => {
        // Stays open when the focus leaves it, as for the developer tools.
        if (!next && details.reason === "focus-out") details.cancel();
        else onOpenChange(next);
      }}
    >
      <Dialog.Portal>
        <Dialog.Backdrop className={dialogBackdropClass} />
        <Dialog.Popup
          {...focus}
          ref={(element) => {
            focus.ref(element);
            popup?.(element);
          }}
          className={cn(
            "fixed top-[max(60px,12dvh)] left-1/2 z-dialog flex w-[min(560px,calc(100vw-32px))] -translate-x-1/2 flex-col",
            "max-h-[min(480px,calc(100dvh-max(60px,12dvh)-32px))] overflow-hidden rounded-2xl bg-dialog text-fg",
            "shadow-ui-dialog transition-[opacity,scale] data-ending-style:scale-98 data-ending-style:opacity-0",
            "data-starting-style:scale-98 data-starting-style:opacity-0",
          )}
        >
          <Dialog.Title className="sr-only">{title}</Dialog.Title>
          <div className="flex shrink-0 items-center gap-3 border-b border-line-subtle px-4">
            <SearchIcon size={iconSize.md} className="text-fg-tertiary" />
            {input}
          </div>
          {children}
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
