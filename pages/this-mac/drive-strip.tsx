/*
 * Puts a strip on the page when the drive needs the person, and nothing when it doesn't. The cases
 * are tried in order of urgency: missing access to network volumes or a drive that has to be
 * enabled comes first, full storage on a mounted drive last. The first two share a strip whose
 * button opens the matching settings; the last one links to billing.
 */
import { useMutation, useQuery } from "@tanstack/react-query";
import { Link } from "@tanstack/react-router";
import type { ReactNode } from "react";
import {
  LocalComputerItem,
  type LocalDrive,
  LocalDriveNetworkVolumes,
  LocalDriveState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { localComputerClient } from "~/pages/api/clients/local-computer.ts";
import { errorMessage, isPresentableMessage } from "~/pages/api/errors.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { useLocalComputerSetup, useThisMacStream } from "~/pages/base/this-mac-stream.ts";
import { billingWay } from "~/pages/base/ways.ts";
import { Button, buttonVariants } from "~/pages/ui/button.tsx";
import { useHasThisMac } from "./has-this-mac.ts";
import { driveNeedsEnable } from "./mac-texts.ts";

const { MOUNTED, NEEDS_ENABLE } = LocalDriveState;

/** Tells on every page that the drive waits for the person. */
export function DriveStrip() {
  const { mac } = useThisMacStream(useHasThisMac());
  const { data: activeWorkspaceId } = useQuery({
    ...sessionQuery,
    // Selecting the id alone keeps other changes of the session from rendering the strip again.
    select: (session) => session.activeWorkspaceId,
  });
  const drive = mac?.drive;
  if (!drive) return null;
  // On a mounted drive, any value but the unspecified one means that access is missing, whether
  // the person has yet to be asked or has declined.
  const needsAccess =
    drive.state === MOUNTED && drive.networkVolumes !== LocalDriveNetworkVolumes.UNSPECIFIED;
  if (needsAccess || driveNeedsEnable(drive))
    return <SettingsStrip drive={drive} needsAccess={needsAccess} />;
  // Full storage is told only while the drive is mounted. The billing link needs the Mac's
  // workspace to be the active one; elsewhere the text stands without it.
  if (drive.state !== MOUNTED || !drive.storageFull) return null;
  return (
    <Strip
      action={
        mac.workspaceId === activeWorkspaceId && (
          <Link to={billingWay.to} className={buttonVariants({ variant: "secondary", size: "xs" })}>
            {billingWay.label}
          </Link>
        )
      }
    >
      Your organization’s storage is full. Change your plan or free up space, and the Zumo drive uploads its
      changes.
    </Strip>
  );
}

interface SettingsStripProps {
  readonly drive: LocalDrive;
  /** macOS keeps the app from reading the drive. */
  readonly needsAccess: boolean;
}

function SettingsStrip({ drive, needsAccess }: SettingsStripProps) {
  // The setup is followed only while the drive waits to be enabled, because the extension's name
  // is used in that text alone.
  const { setup } = useLocalComputerSetup(drive.state === NEEDS_ENABLE);
  const open = useMutation({
    mutationFn: () =>
      localComputerClient.openLocalComputerItem({
        item: needsAccess ? LocalComputerItem.NETWORK_VOLUMES : LocalComputerItem.FILE_SYSTEM_SETTINGS,
      }),
  });
  // Changes only the label: the button opens the same item either way. After a refusal it names
  // System Settings, since the person has to change the choice there.
  const mayBeAsked = needsAccess && drive.networkVolumes !== LocalDriveNetworkVolumes.DECLINED;
  return (
    <Strip
      action={
        <Button variant="secondary" size="xs" pending={open.isPending} onClick={() => open.mutate()}>
          {mayBeAsked ? "Allow access…" : "Open System Settings…"}
        </Button>
      }
    >
      {open.error ? errorMessage(open.error) : needText(drive, needsAccess, setup?.extensionName)}
    </Strip>
  );
}

/**
 * Missing access is tested first, as it occurs on a drive that is mounted. What remains after the
 * enable case is shown with the drive's own message if that is fit for people, otherwise with a
 * general sentence. The extension's name has a fallback because the setup may not have arrived
 * yet.
 */
function needText(
  { state, message }: LocalDrive,
  needsAccess: boolean,
  extensionName: string | undefined,
): string {
  if (needsAccess)
    return "Changes from your other devices can’t show on the Zumo drive until you let Zumo access network volumes, in System Settings → Privacy & Security → Files & Folders.";
  if (state === NEEDS_ENABLE)
    return `The Zumo drive is off. In System Settings → General → Login Items & Extensions, choose By Category and turn on ${extensionName || "Zumo filesystem"}; if it already shows on, turn it off and on again. The drive comes back within 30 seconds.`;
  return isPresentableMessage(message) ? message : "The Zumo drive can’t mount.";
}

interface StripProps {
  readonly action: ReactNode;
  readonly children: ReactNode;
}

/**
 * The status role makes a polite live region, so a changed text, such as a failure to open the
 * settings, can be read out without taking the focus.
 */
function Strip({ action, children }: StripProps) {
  return (
    <div
      role="status"
      className="flex w-full flex-wrap items-center gap-x-4 gap-y-2 border-b border-line-subtle bg-warning-tint px-(--gutter-thread) py-3 text-sm"
    >
      <p className="min-w-0 flex-[1_1_320px] wrap-anywhere">{children}</p>
      {action}
    </div>
  );
}
