import { LocalDriveExtension } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { assetUrl } from "~/pages/base/assets.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { StateLine } from "../../state-line.tsx";
import type { MacSetupFlow } from "../use-mac-setup-flow.ts";
import { ActionError, Strong } from "./step-parts.tsx";

const driveExtensionPicture = assetUrl("drive-extension.webp");

interface Props {
  readonly flow: Pick<MacSetupFlow, "setup" | "driveOn" | "openSettings">;
}

/** Has the person turn on the drive. */
export function DriveStep({ flow: { setup, driveOn, openSettings } }: Props) {
  const name = setup?.extensionName || "Zumo filesystem";
  const isMissing = setup?.extension === LocalDriveExtension.MISSING;
  return (
    <>
      <p>
        Your Spaces’ files live on a Zumo drive in Finder. In System Settings, turn on <Strong>{name}</Strong>
        .
      </p>
      <img
        src={driveExtensionPicture}
        width={499}
        height={167}
        decoding="async"
        alt="System Settings’ File System Extensions, with the switch beside Zumo filesystem turned on"
        className="h-auto w-full rounded-xl shadow-ui-edge"
      />
      {driveOn ? (
        <StateLine state="done" text={`${name} is on.`} />
      ) : isMissing ? (
        <ErrorNotice variant="banner">
          macOS isn’t offering {name}. Open Zumo from your Applications folder, then try again.
        </ErrorNotice>
      ) : (
        openSettings.isSuccess && (
          <StateLine state="working" text={`Waiting for you to turn on ${name} in System Settings…`} />
        )
      )}
      <ActionError action={openSettings} />
    </>
  );
}
