import { ErrorNotice } from "./error-notice.tsx";
import { MoreButton } from "./more-button.tsx";

interface MoreRowsProps {
  readonly pending?: boolean;
  /** Why no more of them came. */
  readonly error?: unknown;
  readonly onClick: () => void;
}

/** Ends the rows of a card while it has more. */
export function MoreRows({ pending = false, error, onClick }: MoreRowsProps) {
  return (
    <div className="grid justify-items-center gap-2 p-2">
      {!!error && <ErrorNotice variant="banner" error={error} className="w-full" />}
      <MoreButton variant="ghost" size="sm" items="[data-row]" pending={pending} onClick={onClick}>
        Show more
      </MoreButton>
    </div>
  );
}
