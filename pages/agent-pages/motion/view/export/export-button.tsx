/*
 * Shows the state of an export in one icon's space. With no export busy it is a button that opens
 * or closes the question whether to export; the question and the render belong to the Export
 * object it is given. While one is busy it is a plain image with a hint, so nothing can be
 * pressed: a spinner, or a pulsing dot when the person has to act.
 */
import { Spinner } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { VideoFileIcon } from "~/pages/ui/icons.tsx";
import { PulsingDot } from "~/pages/ui/pulsing-dot.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { Export } from "./use-export.ts";

interface ExportButtonProps {
  readonly video: Export;
  readonly number: number | undefined;
  readonly disabled: boolean;
}

/** Leads to an export; while one runs, it tells so. */
export function ExportButton({ video, number, disabled }: ExportButtonProps) {
  const { isBusy, queued, needsPerson, needsInstall, isAsking, setAsking } = video;
  if (!isBusy)
    return (
      <IconButton
        label="Export as MP4"
        aria-pressed={isAsking}
        disabled={disabled}
        onClick={() => setAsking(!isAsking)}
      >
        <VideoFileIcon />
      </IconButton>
    );
  // The queued record names its own version, which can differ from the one on show. While a start
  // is pending, no record may exist yet, and the number from the props stands in.
  const version = `v${queued?.v ?? number}`;
  const hint = !needsPerson
    ? `Exporting ${version} as MP4`
    : needsInstall
      ? "Waiting for you to install the renderer"
      : `Exporting ${version} waits for your approval`;
  return (
    <Tooltip label={hint}>
      <span
        role="img"
        aria-label={needsPerson ? "Exporting needs you" : "Exporting"}
        className="grid size-8 place-items-center"
      >
        {needsPerson ? <PulsingDot /> : <Spinner />}
      </span>
    </Tooltip>
  );
}
