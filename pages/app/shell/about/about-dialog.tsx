/*
 * Shows the app's icon, name, version and build date, and offers the version details for copying.
 * Everything about the app comes from the caller in info. Until that is there, the title falls
 * back to a fixed name, the version is left out and the button is disabled.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { AppInfo } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { assetUrl } from "~/pages/base/assets.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogTitle } from "~/pages/ui/dialog.tsx";
import { useCopy } from "~/pages/ui/hooks.ts";
import { versionInfoText, versionLabel } from "./app-info.ts";

interface AboutDialogProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly info: AppInfo | undefined;
}

/**
 * In milliseconds, so two seconds; handed to useCopy.
 */
const copiedMs = 2000;

export function AboutDialog({ open, onOpenChange, info }: AboutDialogProps) {
  const [isCopied, copy] = useCopy(copiedMs);
  // The build date is written in the person's own locale and time zone, while the copied text has
  // it in UTC. A build from 23:30 UTC on 1 March shows as 2 March one hour further east.
  return (
    <Dialog size="sm" open={open} onOpenChange={onOpenChange}>
      <div className="grid justify-items-center gap-4 py-2 text-center">
        <img src={assetUrl("icon.png")} alt="" width={96} height={96} />
        <div className="grid gap-1">
          <DialogTitle display>{info?.name ?? "Zumo"}</DialogTitle>
          {info && (
            <p className="text-sm text-fg-secondary select-text">
              Version {versionLabel(info)}
              {info.built && (
                <span className="block text-meta">
                  Built{" "}
                  {timestampDate(info.built).toLocaleDateString(undefined, {
                    month: "short",
                    day: "numeric",
                    year: "numeric",
                  })}
                </span>
              )}
            </p>
          )}
        </div>
        <Button
          variant="secondary"
          size="sm"
          disabled={!info}
          onClick={() => info && copy(versionInfoText(info))}
        >
          {isCopied ? "Copied" : "Copy version info"}
        </Button>
      </div>
    </Dialog>
  );
}
