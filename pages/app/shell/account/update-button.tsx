/*
 * Offers a button for an update that is ready or being installed, and renders nothing in the other
 * phases. One hook supplies the phase, any failure and the install action, from which the label,
 * the tooltip and the status text follow.
 */
import { useId } from "react";
import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { UpdateIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { installText, useAppUpdate } from "../../update/use-app-update.ts";

/** Installs the update that has been downloaded. */
export function UpdateButton({ compact }: { readonly compact: boolean }) {
  const app = useAppUpdate();
  const { phase, installing, failed, install } = app;
  const textId = useId();
  // Must stay below the hooks, since React needs them called in the same order on every render.
  if (phase !== AppUpdatePhase.READY && phase !== AppUpdatePhase.INSTALLING) return null;

  const text = installText(app);
  // Installing is tested first, so a retry reads "Updating" even if an earlier failure is still
  // set.
  const label = installing ? "Updating" : failed ? "Retry update" : "Update";
  // Decides about visibility alone. The text stays in the page for screen readers, as the button's
  // description points to it; in compact form it is hidden even after a failure.
  const isTextShown = !compact && (installing || !!failed);
  return (
    <div className="flex flex-col gap-1.5">
      <output
        id={textId}
        className={cn(
          "px-1 text-xs wrap-anywhere",
          failed ? "text-danger-fg" : "text-fg-secondary",
          !isTextShown && "sr-only",
        )}
      >
        {text}
      </output>
      <Tooltip label={text} side="top">
        <Button
          size="sm"
          pending={installing}
          iconOnly={compact}
          aria-label={compact ? label : undefined}
          aria-describedby={textId}
          onClick={install}
          className={compact ? "self-center" : "w-full"}
        >
          <UpdateIcon />
          {!compact && label}
        </Button>
      </Tooltip>
    </div>
  );
}
