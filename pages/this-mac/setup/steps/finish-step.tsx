import {
  LocalComputerBackground,
  LocalComputerState,
  LocalDriveState,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { connectErrorText, driveNeedsEnable, driveOffText } from "../../mac-texts.ts";
import { StateLine } from "../../state-line.tsx";
import { ToolsInstallProgress } from "../tools-install.tsx";
import type { MacSetupFlow } from "../use-mac-setup-flow.ts";
import { ActionError, LineWithWay, Strong } from "./step-parts.tsx";

interface Props {
  readonly flow: Pick<
    MacSetupFlow,
    | "mac"
    | "setup"
    | "organization"
    | "finished"
    | "begun"
    | "driveOn"
    | "toolsReady"
    | "installing"
    | "openSettings"
    | "enroll"
    | "go"
  >;
}

/** Enrolls this Mac, and tells what still keeps it from being ready. */
export function FinishStep({ flow }: Props) {
  const { mac, organization, begun, driveOn, toolsReady, openSettings, enroll } = flow;
  const name = mac?.name || "This Mac";
  const isLater = mac?.background === LocalComputerBackground.NEXT_LOGIN;
  return (
    <>
      <p>
        <Strong>{name}</Strong> joins {organization || "your organization"}, where Zumo can run your tasks on
        it.
      </p>
      <EnrollmentLine flow={flow} name={name} />
      {driveOn && !toolsReady && <MissingTools flow={flow} />}
      {begun && isLater && (
        <StateLine state="done" text="Zumo keeps working after you quit, from your next login." />
      )}
      {!!troubledDrive(flow) && <ActionError action={openSettings} />}
      {!begun && !!enroll.error && (
        <ErrorNotice variant="banner">{connectErrorText(enroll.error, mac)}</ErrorNotice>
      )}
    </>
  );
}

function EnrollmentLine({ flow, name }: Props & { readonly name: string }) {
  const { mac, finished, begun, driveOn, openSettings, enroll, go } = flow;
  const drive = troubledDrive(flow);
  if (finished) return <StateLine state="done" text={`${name} is ready.`} />;
  if (drive)
    return (
      <LineWithWay
        state="needs"
        text={driveOffText(drive)}
        way={driveNeedsEnable(drive) ? "Open System Settings…" : undefined}
        pending={openSettings.isPending}
        onWay={() => openSettings.mutate()}
      />
    );
  if (begun) {
    const isConnected = mac?.state === LocalComputerState.CONNECTED;
    const text = isConnected ? "Mounting the Zumo drive…" : "Connecting to Zumo…";
    return <StateLine state="working" text={enroll.isPending ? "Enrolling this Mac…" : text} />;
  }
  if (driveOn) return null;
  return (
    <LineWithWay state="needs" text="Turn on the Zumo drive first." way="Show me" onWay={() => go("drive")} />
  );
}

/** The drive, when it keeps a connected Mac from being ready. */
function troubledDrive({ mac }: Pick<MacSetupFlow, "mac">) {
  if (mac?.state !== LocalComputerState.CONNECTED || !mac.drive) return undefined;
  const { UNSPECIFIED, STARTING, MOUNTED } = LocalDriveState;
  const { state } = mac.drive;
  return state === UNSPECIFIED || state === STARTING || state === MOUNTED ? undefined : mac.drive;
}

function MissingTools({ flow: { setup, installing, go } }: Props) {
  if (installing)
    return (
      <>
        <ToolsInstallProgress tools={setup?.tools} />
        <p className="text-meta">
          Zumo’s tools keep installing in the background. Commands on this Mac wait for them.
        </p>
      </>
    );
  const hasFailed = setup?.tools?.state === LocalToolsState.FAILED;
  return (
    <LineWithWay
      state={hasFailed ? "failed" : "needs"}
      text={hasFailed ? "Zumo’s tools didn’t install." : "Zumo’s tools aren’t installed yet."}
      way="Show me"
      onWay={() => go("tools")}
    />
  );
}
