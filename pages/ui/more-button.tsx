import { useRef } from "react";
import { Button, type ButtonProps } from "./button.tsx";
import { useLostFocus } from "./focus/lost-focus.ts";

interface MoreButtonProps extends ButtonProps {
  /** What the list is made of, as a selector. */
  readonly items?: string;
}

/** Ends a list that has more. Once all of it is there, the keys go on from the first item that came last. */
export function MoreButton({ items = "li", onClick, ...props }: MoreButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  const firstNew = useRef<() => HTMLElement | undefined>(undefined);
  useLostFocus(button, () => {
    const next = firstNew.current?.();
    // Rows take the focus only when told so. Buttons keep their place in the tab order.
    if (next && next.tabIndex < 0) next.tabIndex = -1;
    next?.focus({ preventScroll: true });
  });
  return (
    <Button
      ref={button}
      focusableWhenDisabled
      onClick={(event) => {
        const list = event.currentTarget.closest(`:has(${items})`);
        const all = () => [...(list?.querySelectorAll<HTMLElement>(items) ?? [])];
        const known = new Set(all());
        firstNew.current = () => all().find((item) => !known.has(item));
        onClick?.(event);
      }}
      {...props}
    />
  );
}
