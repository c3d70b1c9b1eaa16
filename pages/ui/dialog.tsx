import { Dialog as Headless } from "@base-ui/react/dialog";
import type { ComponentProps, ReactNode } from "react";
import { ButtonGroupContext } from "./button.tsx";
import { cn } from "./class-names.ts";
import { useReturningFocus } from "./focus/opener.ts";
import { CloseButton } from "./icon-button.tsx";
import { useMountedFlag } from "./mounted-flag.ts";

type DialogSize = "sm" | "md" | "lg" | "details" | "screen" | "viewer";

export interface DialogProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly onOpenChangeComplete?: ((open: boolean) => void) | undefined;
  /** Without a title there is no header. */
  readonly title?: ReactNode;
  readonly description?: ReactNode;
  readonly size?: DialogSize;
  readonly initialFocus?: ComponentProps<typeof Headless.Popup>["initialFocus"];
  /** What has the focus afterwards, if not what opened the dialog. */
  readonly finalFocus?: ComponentProps<typeof Headless.Popup>["finalFocus"];
  /** A press beside it closes it, unless that would lose what it holds. */
  readonly closesBeside?: boolean;
  readonly children?: ReactNode;
}

/** Whoever looks for an open dialog or drawer looks for the class "dialog-backdrop". */
export const dialogBackdropClass = cn(
  "dialog-backdrop fixed inset-0 z-backdrop bg-scrim-strong",
  "transition-opacity duration-base data-ending-style:opacity-0 data-starting-style:opacity-0",
);

const floating = cn(
  "transition-[opacity,scale,translate] duration-base",
  "max-sm:inset-x-0 max-sm:bottom-0 max-sm:max-h-[calc(100dvh-32px)] max-sm:sheet",
  "max-sm:data-ending-style:translate-y-full max-sm:data-starting-style:translate-y-full",
  "sm:top-(--dialog-middle) sm:left-1/2 sm:max-h-(--dialog-room) sm:w-[calc(100vw-32px)] sm:-translate-1/2",
  "sm:rounded-2xl sm:bg-dialog sm:shadow-ui-dialog",
  "sm:data-ending-style:scale-97 sm:data-ending-style:opacity-0",
  "sm:data-starting-style:scale-97 sm:data-starting-style:opacity-0",
);

const popups: Readonly<Record<DialogSize, string>> = {
  sm: cn(floating, "sm:max-w-96"),
  md: cn(floating, "sm:max-w-112"),
  lg: cn(floating, "sm:max-w-224"),
  details: cn(floating, "max-sm:h-[calc(100dvh-32px)] sm:h-[min(720px,var(--dialog-room))] sm:max-w-160"),
  screen: cn(
    "inset-0 bg-canvas transition-opacity duration-base",
    "data-ending-style:opacity-0 data-starting-style:opacity-0",
  ),
  viewer: cn(floating, "max-sm:h-[calc(100dvh-32px)] sm:h-[min(820px,var(--dialog-room))] sm:max-w-280"),
};

/** The one modal window: it floats in wide windows and is a sheet at the foot of narrow ones. */
export function Dialog({
  open,
  onOpenChange,
  onOpenChangeComplete,
  title,
  description,
  size = "md",
  initialFocus,
  finalFocus,
  closesBeside = true,
  children,
}: DialogProps) {
  // A dialog that is open from the start opens one render later, so that its entrance plays.
  const isReady = useMountedFlag(!open);
  const focus = useReturningFocus(open && isReady, finalFocus);
  const laysOutItself = size === "screen" || size === "viewer" || size === "details";
  return (
    <Headless.Root
      open={open && isReady}
      onOpenChange={(next) => onOpenChange(next)}
      disablePointerDismissal={!closesBeside}
      {...(onOpenChangeComplete && { onOpenChangeComplete })}
    >
      {/* Over another dialog it covers that one too, and a press beside it is a press on its own backdrop. */}
      <Headless.Portal className="relative z-dialog">
        <Headless.Backdrop
          forceRender
          // Over another dialog the backdrop is lighter: the page is dim already, and the dialog below stays readable.
          className={cn(dialogBackdropClass, "has-[~[data-nested]]:bg-scrim")}
        />
        <Headless.Popup
          {...focus}
          initialFocus={initialFocus}
          className={cn("dialog-popup fixed z-dialog flex flex-col overflow-hidden text-fg", popups[size])}
        >
          <ButtonGroupContext value={size !== "screen" && size !== "viewer"}>
            {size !== "screen" && <div aria-hidden className="sheet-grab sm:hidden" />}
            {title !== undefined && title !== null && (
              <DialogHeader title={title} description={description} hidden={size === "viewer"} />
            )}
            <div
              className={cn(
                "flex min-h-0 flex-1 flex-col overflow-y-auto",
                // The field that one writes in scrolls out from under the footer.
                "has-[footer]:scroll-pb-20 max-sm:has-[footer]:scroll-pb-34",
                size === "screen" && "overflow-x-clip",
                !laysOutItself && "grid auto-rows-max grid-cols-[minmax(0,1fr)] gap-4 px-6 pb-6",
                !laysOutItself && (title === undefined || title === null) && "pt-6",
              )}
            >
              {children}
            </div>
            {size !== "viewer" && (
              <span className={cn("absolute top-3 right-5 sm:top-5", size === "screen" && "sm:top-3")}>
                <Headless.Close render={<CloseButton round />} />
              </span>
            )}
          </ButtonGroupContext>
        </Headless.Popup>
      </Headless.Portal>
    </Headless.Root>
  );
}

interface HeaderProps {
  readonly title: ReactNode;
  readonly description: ReactNode;
  readonly hidden: boolean;
}

function DialogHeader({ title, description, hidden }: HeaderProps) {
  return (
    <header className={hidden ? "sr-only" : "grid shrink-0 gap-1 ps-6 pe-16 pt-2 pb-4 sm:pt-6"}>
      <DialogTitle>{title}</DialogTitle>
      {description !== undefined && (
        <DialogDescription className="text-sm wrap-anywhere text-pretty text-fg-secondary">
          {description}
        </DialogDescription>
      )}
    </header>
  );
}

interface DialogTitleProps {
  /** For a dialog that draws its own header. */
  readonly display?: boolean;
  readonly className?: string;
  readonly children: ReactNode;
}

export function DialogTitle({ display = false, className, children }: DialogTitleProps) {
  return (
    <Headless.Title
      className={cn(
        "min-w-0 font-semibold wrap-anywhere",
        display ? "text-page-title" : "text-base leading-6",
        className,
      )}
    >
      {children}
    </Headless.Title>
  );
}

export function DialogDescription(props: ComponentProps<typeof Headless.Description>) {
  return <Headless.Description {...props} />;
}

interface DialogFooterProps {
  readonly className?: string;
  readonly children: ReactNode;
}

/** The buttons at the end of a dialog's body; what is longer than the dialog scrolls beneath them. */
export function DialogFooter({ className, children }: DialogFooterProps) {
  return (
    <footer
      className={cn(
        "sticky -bottom-6 z-1 -mx-6 -mb-6 flex flex-wrap justify-end gap-2 bg-dialog px-6 pt-2 pb-6",
        "max-sm:flex-col-reverse max-sm:*:w-full",
        className,
      )}
    >
      {children}
    </footer>
  );
}
