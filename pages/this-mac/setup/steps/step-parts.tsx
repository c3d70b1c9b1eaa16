import type { ReactNode } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";
import { StateLine } from "../../state-line.tsx";

interface LineWithWayProps {
  readonly state: TaskState;
  readonly text: string;
  /** What leads to the cure. */
  readonly way: string | undefined;
  readonly pending?: boolean;
  readonly onWay: () => void;
}

/** How something stands, and a button that leads to the cure. */
export function LineWithWay({ state, text, way, pending, onWay }: LineWithWayProps) {
  return (
    <StateLine
      state={state}
      text={
        <>
          {text}{" "}
          {way !== undefined && (
            <Button variant="link" size="body" pending={pending} onClick={onWay}>
              {way}
            </Button>
          )}
        </>
      }
    />
  );
}

export function ActionError({ action }: { readonly action: { readonly error: unknown } }) {
  return !!action.error && <ErrorNotice variant="banner" error={action.error} />;
}

export function Strong({ children }: { readonly children: ReactNode }) {
  return <strong className="font-semibold">{children}</strong>;
}
