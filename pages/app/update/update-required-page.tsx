import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { AppUpdatePhase, type AppUpdate } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { macDownloadUrl } from "~/pages/platform/media.ts";
import { Button } from "~/pages/ui/button.tsx";
import { EntryScreen } from "~/pages/ui/entry-screen.tsx";
import { ProgressBar } from "~/pages/ui/progress.tsx";
import { installText, useAppUpdate } from "./use-app-update.ts";

/** In place of everything, when the service no longer speaks with this version. */
export function UpdateRequiredPage() {
  const { refetch } = useQuery({ ...sessionQuery, enabled: false });
  // Asks the service once more. If it answers this version after all, the outage ends, and this page goes.
  useEffect(() => void refetch(), [refetch]);
  // Nothing here or at the service could save them, and what is on the disk is there after the update.
  useEffect(() => {
    void import("~/pages/repositories/unsaved-edits.ts").then(({ leaveEditsToDisk }) => leaveEditsToDisk());
  }, []);
  const app = useAppUpdate();
  const { update, phase, installing, failed, install } = app;
  const status = statusText(update);
  return (
    <EntryScreen
      title="Update Zumo"
      text="This version of Zumo is no longer supported. Update to the latest version to keep using it."
    >
      {status ? (
        <>
          <ProgressBar label={status} />
          <p className="text-sm text-fg-secondary">{status}…</p>
        </>
      ) : phase === AppUpdatePhase.READY || phase === AppUpdatePhase.INSTALLING ? (
        <>
          <Button size="lg" pending={installing} onClick={install}>
            Update
          </Button>
          <p role="status" className={failed ? "text-sm text-danger-fg" : "text-sm text-fg-secondary"}>
            {installText(app)}
          </p>
        </>
      ) : (
        <Button size="lg" render={<a href={macDownloadUrl} target="_blank" rel="noreferrer" />}>
          Download Zumo
        </Button>
      )}
    </EntryScreen>
  );
}

function statusText(update: AppUpdate | undefined): string | undefined {
  if (!update || update.phase === AppUpdatePhase.CHECKING) return "Checking for the latest version";
  return update.phase === AppUpdatePhase.DOWNLOADING ? `Downloading Zumo ${update.version}` : undefined;
}
