import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { appUpdateClient } from "~/pages/api/clients/app-update.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { toast } from "~/pages/ui/toast.tsx";

/** Looks for an update at the person's wish, and tells in one toast what came of it. */
export async function checkForUpdates(name: string): Promise<void> {
  // The id lets the outcome take this toast's place instead of adding a second one.
  const id = toast("Checking for updates…");
  try {
    const { update } = await appUpdateClient.checkAppUpdate({});
    toast(outcomeText(name, update?.phase, update?.version ?? ""), { id });
  } catch (error) {
    // A failure gets a toast of its own kind, so the one that still says "Checking" has to go
    // first.
    toast.close(id);
    toast.error(errorMessage(error));
  }
}

export function installingText(name: string, version: string): string {
  return `Installing ${name} ${version}…`;
}

function outcomeText(name: string, phase: AppUpdatePhase | undefined, version: string): string {
  switch (phase) {
    case AppUpdatePhase.READY:
      return `Restart to update to ${name} ${version}`;
    case AppUpdatePhase.INSTALLING:
      return installingText(name, version);
    case AppUpdatePhase.DOWNLOADING:
      return `Downloading ${name} ${version}…`;
    // An answer without an update has no phase and ends here, where the empty version isn't used.
    default:
      return `${name} is up to date`;
  }
}
