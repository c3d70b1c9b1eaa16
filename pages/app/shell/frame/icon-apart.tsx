import type { ReactNode } from "react";
import { errorMessage } from "~/pages/api/errors.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ErrorIcon } from "~/pages/ui/icons.tsx";

/** Draws a button of the frame apart. There is room for an icon in its place, whose label says the rest. */
export function IconApart({ children }: { readonly children: ReactNode }) {
  return (
    <DrawnApart
      renderInstead={(retry) => (
        <IconButton label={errorMessage(undefined)} side="top" onClick={retry}>
          <ErrorIcon className="text-danger-fg" />
        </IconButton>
      )}
    >
      {children}
    </DrawnApart>
  );
}
