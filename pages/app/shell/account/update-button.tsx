import { useId } from "react";
import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { UpdateIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { useAppUpdate } from "../../update/use-app-update.ts";

/** Installs the update that has been downloaded. */
export function UpdateButton({ compact }: { readonly compact: boolean }) {
  const { update, phase, installing, failed, install } = useAppUpdate();
  const textId = useId();
  if (!update || (phase !== AppUpdatePhase.READY && phase !== AppUpdatePhase.INSTALLING)) return null;

  const [text, label] = installing
    ? [update.note || "Getting ready to update…", "Updating"]
    : failed
      ? [failed, "Retry update"]
      : [`Zumo ${update.version} is ready. Zumo restarts to install it.`, "Update"];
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
