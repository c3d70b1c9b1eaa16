import { useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { EntryScreen } from "~/pages/ui/entry-screen.tsx";
import { ProgressBar } from "~/pages/ui/progress.tsx";
import { WindowCover } from "~/pages/ui/window-cover.tsx";
import { useAppUpdate } from "./use-app-update.ts";

/** Covers the app once it is about to close for an update, and when that came to nothing. */
export function UpdateGate() {
  const { update, installing, failed, install } = useAppUpdate();
  const isRestarting = update?.restarting ?? false;
  /** How far the last install came: one that failed earlier says so at its button. */
  const [hasBegunRestart, setHasBegunRestart] = useState(false);
  if (installing && hasBegunRestart !== isRestarting) setHasBegunRestart(isRestarting);
  if (isRestarting)
    return (
      <WindowCover label="Updating Zumo">
        <EntryScreen
          title="Updating Zumo"
          text="Zumo closes for a few seconds to install the update, then opens again by itself."
        >
          <div role="status" className="flex flex-col gap-2">
            <ProgressBar label="Updating Zumo" />
            <p className="text-sm text-fg-secondary">{update?.note}</p>
          </div>
        </EntryScreen>
      </WindowCover>
    );
  if (!hasBegunRestart || !failed) return null;
  return (
    <WindowCover label="Zumo didn’t update">
      <EntryScreen title="Zumo didn’t update" text="">
        <p role="alert" className="text-sm text-danger-fg">
          {failed}
        </p>
        <Button size="lg" className="w-full" onClick={install}>
          Try again
        </Button>
        <Button variant="secondary" className="w-full" onClick={() => setHasBegunRestart(false)}>
          Not now
        </Button>
      </EntryScreen>
    </WindowCover>
  );
}
