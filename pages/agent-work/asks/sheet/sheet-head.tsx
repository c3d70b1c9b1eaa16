import { Link } from "@tanstack/react-router";
import { createContext, type MouseEvent, type ReactNode } from "react";
import { CloseButton, IconButton } from "~/pages/ui/icon-button.tsx";
import { BackIcon, ForwardIcon } from "~/pages/ui/icons.tsx";

export interface Asker {
  readonly sessionId: string;
  /** The name of who asks. */
  readonly who: string;
  /** It is another session than the chat's. */
  readonly linked: boolean;
}

interface SheetPlace {
  readonly ask: Asker;
  readonly place: number;
  readonly count: number;
  readonly shown: boolean;
  readonly onShow: (place: number) => void;
  readonly onCollapse: () => void;
  /** Takes the keys, which choose among the options there. */
  readonly onFocus: () => void;
}

/** Where a card of the agent's asks stands. */
type AskPlace =
  | { readonly kind: "alone" }
  /** In the sheet, which gives the card its head. */
  | { readonly kind: "sheet"; readonly head: SheetPlace }
  /** Below another card of the same ask. */
  | { readonly kind: "further" };

export const AskPlaceContext = createContext<AskPlace>({ kind: "alone" });

interface SheetHeadProps extends SheetPlace {
  /** Stands in the head when the chat's own agent asks. */
  readonly question: ReactNode;
}

export function SheetHead({ ask, question, place, count, shown, onShow, onCollapse }: SheetHeadProps) {
  const collapseFromAir = ({ target }: MouseEvent): void => {
    if (!(target as Element).closest("a, button, [data-question]")) onCollapse();
  };
  return (
    // The close button does the same for the keyboard.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <header className="work-ask-head flex items-start gap-2 pt-3 ps-4 pe-3 pb-2" onClick={collapseFromAir}>
      <div className="min-w-0 flex-1 py-1">
        {ask.linked ? (
          <Link
            to="/sessions/$sessionId"
            params={{ sessionId: ask.sessionId }}
            className="block w-fit max-w-full truncate text-sm text-fg-secondary transition-colors over:text-fg"
          >
            {ask.who}
          </Link>
        ) : (
          question
        )}
      </div>
      {count > 1 && (
        <div className="flex items-center text-meta tabular-nums">
          <IconButton
            label="Previous"
            shortcut="ask.previous"
            size="xs"
            side="top"
            disabled={place === 0}
            onClick={() => onShow(place - 1)}
          >
            <BackIcon />
          </IconButton>
          {place + 1} of {count}
          <IconButton
            label="Next"
            shortcut="ask.next"
            size="xs"
            side="top"
            disabled={place === count - 1}
            onClick={() => onShow(place + 1)}
          >
            <ForwardIcon />
          </IconButton>
        </div>
      )}
      <CloseButton size="xs" side="top" aria-expanded={shown} onClick={onCollapse} />
    </header>
  );
}
