import { Tooltip as Headless } from "@base-ui/react/tooltip";
import type { ReactElement, ReactNode } from "react";
import { useShortcutHints } from "~/pages/base/shortcuts/hints.ts";

/** A command of the keyboard, whose keys a tooltip shows. */
export type ShortcutId = Parameters<ReturnType<typeof useShortcutHints>["keys"]>[0];

export type TooltipSide = "top" | "right" | "bottom" | "left";

interface Payload {
  readonly label: string;
  readonly keys: readonly string[];
  readonly side: TooltipSide;
}

/** Every trigger opens the one popup of the app. */
const handle = Headless.createHandle<Payload>();

const openDelayMs = 300;

/** Stands once around the whole page and owns the one tooltip. */
export function TooltipProvider({ children }: { readonly children: ReactNode }) {
  return (
    <Headless.Provider delay={openDelayMs} closeDelay={0}>
      {children}
      <Headless.Root
        handle={handle}
        onOpenChange={(_open, details) => {
          if (details.reason !== "escape-key") return;
          // The same Escape still closes the dialog around, or runs its command: the library would use it up.
          details.cancel();
          details.allowPropagation();
          handle.close();
        }}
      >
        {({ payload }) => (
          <Headless.Portal>
            <Headless.Positioner side={payload?.side ?? "bottom"} sideOffset={4} className="z-popup">
              <Headless.Popup className="flex origin-(--transform-origin) max-w-80 items-center gap-1.5 rounded-lg bg-tooltip px-2 py-1 text-xs font-medium text-white shadow-ui-overlay transition-[scale,opacity] data-ending-style:opacity-0 data-instant:transition-none data-starting-style:scale-95 data-starting-style:opacity-0">
                {payload?.label}
                {payload && payload.keys.length > 0 && (
                  <kbd className="flex gap-0.5 font-sans font-normal text-white/60">
                    {payload.keys.map((key) => (
                      <span key={key}>{key}</span>
                    ))}
                  </kbd>
                )}
              </Headless.Popup>
            </Headless.Positioner>
          </Headless.Portal>
        )}
      </Headless.Root>
    </Headless.Provider>
  );
}

interface TooltipProps {
  readonly label: string;
  readonly shortcut?: ShortcutId | undefined;
  readonly side?: TooltipSide | undefined;
  /** The element that becomes the trigger. */
  readonly children: ReactElement;
}

export function Tooltip({ label, shortcut, side = "bottom", children }: TooltipProps) {
  const hints = useShortcutHints();
  const keys = shortcut === undefined ? [] : hints.keys(shortcut);
  return <Headless.Trigger handle={handle} payload={{ label, keys, side }} render={children} />;
}
