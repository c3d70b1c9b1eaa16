import type { ReactNode } from "react";
import { Tooltip } from "../tooltip.tsx";

interface MediaScrimButtonProps {
  readonly label: string;
  readonly onClick: () => void;
  /** Its icon. */
  readonly children: ReactNode;
}

/** A round button that is readable on any picture. */
export function MediaScrimButton({ label, onClick, children }: MediaScrimButtonProps) {
  return (
    <Tooltip label={label}>
      <button
        type="button"
        aria-label={label}
        onClick={onClick}
        className="film grid size-7 place-items-center rounded-full bg-media-scrim text-on-media over:film-on-media/15 press:film-on-media/25 pointer-coarse:reach-2 [&_.lucide]:size-4"
      >
        {children}
      </button>
    </Tooltip>
  );
}
