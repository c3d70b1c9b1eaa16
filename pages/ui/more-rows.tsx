import { useRef } from "react";
import { Button } from "./button.tsx";
import { ErrorNotice } from "./error-notice.tsx";
import { useLostFocus } from "./focus/lost-focus.ts";

interface MoreRowsProps {
  readonly pending?: boolean;
  /** Why no more of them came. */
  readonly error?: unknown;
  readonly onClick: () => void;
}

/** Ends the rows of a card while it has more. Once all are there, the keys go on from the first that came last. */
export function MoreRows({ pending = false, error, onClick }: MoreRowsProps) {
  const card = useRef<HTMLElement>(null);
  const lastRow = useRef<Element>(null);
  useLostFocus(card, () => {
    const next = lastRow.current?.nextElementSibling;
    if (!(next instanceof HTMLElement)) return;
    next.tabIndex = -1;
    next.focus({ preventScroll: true });
  });
  return (
    <div
      ref={(end) => {
        if (end) card.current = end.parentElement;
      }}
      className="grid justify-items-center gap-2 p-2"
    >
      {!!error && <ErrorNotice variant="banner" error={error} className="w-full" />}
      <Button
        variant="ghost"
        size="sm"
        pending={pending}
        onClick={({ currentTarget }) => {
          lastRow.current = currentTarget.parentElement!.previousElementSibling;
          onClick();
        }}
      >
        Show more
      </Button>
    </div>
  );
}
