import { Link } from "@tanstack/react-router";
import type { ReactNode } from "react";
import { iosAppStoreLink } from "~/pages/base/store-links.ts";
import { macDownloadPage, macDownloadUrl, previewBuildsPage } from "~/pages/platform/media.ts";
import { isDesktopApp } from "~/pages/platform/surface.ts";
import { Button, type ButtonProps } from "~/pages/ui/button.tsx";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { ComputerIcon, PhoneIcon } from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { useIosDevice } from "./ios-device.ts";

interface DownloadAppButtonProps {
  /** In place of what the button says by itself. */
  readonly label?: ReactNode;
  readonly variant?: ButtonProps["variant"];
  readonly className?: string;
  /** Offers the Mac's download on every device. */
  readonly mac?: boolean;
}

/** Leads to the app. While nobody can download it, it leads to where one asks for an invitation. */
export function DownloadAppButton({ label, variant, className, mac = false }: DownloadAppButtonProps) {
  const isNarrow = useMediaQuery("(max-width: 767px)");
  const isIos = useIosDevice();
  const look = { size: "lg", variant, className } as const;
  if (!siteFlags.downloads)
    return (
      <Button {...look} render={<Link to="/" hash="request-invite" />}>
        Request an invite
      </Button>
    );
  const isForPhone = !mac && (isNarrow || isIos);
  const address = isForPhone ? iosAppStoreLink : macAddress();
  return (
    <Button {...look} render={<a href={address} />}>
      {label ?? (
        <>
          {isForPhone ? <PhoneIcon aria-hidden /> : <ComputerIcon aria-hidden />}
          {isForPhone ? "Download for iOS" : "Download for Mac"}
        </>
      )}
    </Button>
  );
}

/** The app goes by its own service. Visitors get the released app, unless this site is for the people who build it. */
function macAddress(): string {
  if (isDesktopApp()) return macDownloadUrl;
  return siteFlags.staffBuilds ? previewBuildsPage : macDownloadPage;
}
