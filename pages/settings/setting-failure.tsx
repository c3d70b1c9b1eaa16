import type { ReactNode } from "react";
import { errorMessage } from "~/pages/api/errors.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";

interface SettingFailureProps {
  readonly error: unknown;
  /** What didn’t happen. */
  readonly children?: ReactNode;
}

/** Tells in its section that a setting is what it was before. */
export function SettingFailure({ error, children = "That didn’t change" }: SettingFailureProps) {
  if (!error) return null;
  return (
    <div className="p-4">
      <ErrorNotice variant="banner">
        {children}: {errorMessage(error)}
      </ErrorNotice>
    </div>
  );
}
