import { useState, type ReactNode } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { ProgressBar } from "~/pages/ui/progress.tsx";
import { EntryScreen } from "~/pages/ui/entry-screen.tsx";
import { useAppUpdate } from "./use-app-update.ts";

/** Covers the app while it updates itself. What is below stays mounted, so that no typed text is lost. */
export function UpdateGate({ children }: { readonly children: ReactNode }) {
  const { update, installing, failed, install } = useAppUpdate();
  const [hasSeenInstall, setHasSeenInstall] = useState(false);
  if (installing && !hasSeenInstall) setHasSeenInstall(true);
  const isUp = installing || (hasSeenInstall && !!failed);
  return (
    <>
      <div className={isUp ? "hidden" : "contents"}>{children}</div>
      {isUp && installing && (
        <EntryScreen
          title="Updating Zumo"
          text="Zumo closes for a few seconds to install the update, then opens again by itself."
        >
          <div role="status" className="flex flex-col gap-2">
            <ProgressBar label="Updating Zumo" />
            <p className="text-sm text-fg-secondary">{update?.note || "Getting ready to update…"}</p>
          </div>
        </EntryScreen>
      )}
      {isUp && !installing && (
        <EntryScreen title="Zumo didn’t update" text="">
          <p role="alert" className="text-sm text-danger-fg">
            {failed}
          </p>
          <Button size="lg" className="w-full" onClick={install}>
            Try again
          </Button>
          <Button variant="secondary" className="w-full" onClick={() => setHasSeenInstall(false)}>
            Not now
          </Button>
        </EntryScreen>
      )}
    </>
  );
}
