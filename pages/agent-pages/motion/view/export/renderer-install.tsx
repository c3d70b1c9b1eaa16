/*
 * Follows the process that installs the renderer. The tail of its output is parsed again on each
 * render into a phase, which gives both the line of text and, during the download, the percentage
 * for the bar. Nothing is stored here: the output of the process is the only source. Cancelling
 * goes through the session client to the same process that is being followed.
 */
import { useMutation } from "@tanstack/react-query";
import { use } from "react";
import type { ProcessPlace } from "~/pages/threads/processes/use-process-output.ts";
import { useProcessTail } from "~/pages/threads/processes/use-process-tail.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { ProgressBar } from "~/pages/ui/progress.tsx";
import { StatusRow } from "../status-row.tsx";
import { parseInstallProgress } from "./install-progress.ts";

/** Follows the installation of what makes videos, and can call it off. */
export function RendererInstall(place: ProcessPlace) {
  const client = use(SessionClientContext);
  const progress = parseInstallProgress(useProcessTail(place));
  const { workspaceId, processId } = place;
  const stop = useMutation({ mutationFn: () => client.cancelCommand({ workspaceId, processId }) });
  // A total of 0 gives no percentage, which avoids dividing by zero. 45 MB of 180 MB give 25, and
  // more bytes than announced stay at 100.
  const percent =
    progress?.phase === "downloading" && progress.total > 0
      ? Math.min(100, Math.round((progress.received / progress.total) * 100))
      : undefined;
  return (
    <section aria-label="Installing Zumo's renderer" aria-busy>
      <StatusRow
        busy
        title="Installing Zumo’s renderer"
        detail={installText(progress, percent)}
        progress={<ProgressBar label="Install progress" value={percent} />}
      >
        <CloseButton label="Cancel" round pending={stop.isPending} onClick={() => stop.mutate()} />
      </StatusRow>
    </section>
  );
}

function installText(progress: ReturnType<typeof parseInstallProgress>, percent: number | undefined): string {
  switch (progress?.phase) {
    case "downloading": {
      const received = `Downloading ${megabytes(progress.received)}`;
      return percent === undefined ? received : `${received} of ${megabytes(progress.total)} · ${percent}%`;
    }
    case "placing":
      return "Putting it in place";
    case "probing":
      return "Checking it renders";
    case "checking":
      return "Checking the download";
    case "installed":
    case undefined:
      return "Starting the download";
    default:
      // Never reached with the phases there are: a new phase without a case of its own fails type
      // checking here.
      return progress satisfies never;
  }
}

function megabytes(bytes: number): string {
  // Rounds to whole megabytes but not below one: 12,600,000 bytes read as 13 MB, and 400,000 as 1
  // MB rather than 0.
  return `${Math.max(1, Math.round(bytes / 1_000_000))} MB`;
}
