import { type ReactNode, type RefObject } from "react";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { Popover, PopoverContent } from "~/pages/ui/popover.tsx";

interface FormPopoverProps {
  readonly label: string;
  readonly head: ReactNode;
  readonly anchor: Element | null;
  /** It stands over the timeline, not under something in the picture. */
  readonly above: boolean;
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** Marks what may be used while a form is open, such as the box that the form is about. */
export const formTool = { "data-form-tool": "" } as const;

/** A small form beside what it is about. */
export function FormPopover({ label, head, anchor, above, field, onClose, children }: FormPopoverProps) {
  return (
    <Popover
      open
      onOpenChange={(_open, { event }) => {
        const target = event instanceof FocusEvent ? event.relatedTarget : event.target;
        if (!(target instanceof Element && target.closest("[data-form-tool]"))) onClose();
      }}
    >
      <PopoverContent
        label={label}
        side={above ? "top" : "bottom"}
        align={above ? "center" : "start"}
        distance={above ? 12 : 10}
        anchor={anchor}
        initialFocus={field}
        passThrough
        className="w-80 p-3"
      >
        <div className="grid gap-2">
          <div className="flex min-h-7 items-center gap-2 text-sm">
            {head}
            <CloseButton size="xs" className="-me-1 ms-auto" onClick={onClose} />
          </div>
          {children}
        </div>
      </PopoverContent>
    </Popover>
  );
}
