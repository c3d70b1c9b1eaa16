import { createContext, type ReactNode, useContext } from "react";

/** What a person can do instead with a file that can't be shown: a preview offers to download it. */
export const CannotShowActions = createContext<ReactNode>(undefined);

interface CannotShowNoticeProps {
  /** Says why, where that is known. */
  readonly children?: ReactNode;
}

/** Stands in place of a file that can't be shown. */
export function CannotShowNotice({ children = "This file can't be shown here." }: CannotShowNoticeProps) {
  return (
    <div
      role="alert"
      className="grid h-full place-content-center justify-items-center gap-4 p-6 text-center text-sm text-fg-secondary"
    >
      <p className="wrap-anywhere">{children}</p>
      {useContext(CannotShowActions)}
    </div>
  );
}
