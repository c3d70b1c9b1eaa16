import type { ReactNode } from "react";
import {
  LocalAgentKind,
  LocalComputerBackground,
  LocalComputerState,
  LocalDriveExtension,
  LocalDriveState,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { isPresentableMessage } from "~/pages/api/errors.ts";
import { assetUrl } from "~/pages/base/assets.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { CodeFileIcon, iconSize, TerminalIcon } from "~/pages/ui/icons.tsx";
import { CheckRow } from "~/pages/ui/rows.tsx";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";
import { connectErrorText, driveNeedsEnable, driveOffText, formatMegabytes } from "../mac-texts.ts";
import { StateLine } from "../state-line.tsx";
import type { MacSetupStep } from "./setup-rules.ts";
import { ToolPackageList, ToolsInstallProgress } from "./tools-install.tsx";
import type { MacSetupFlow } from "./use-mac-setup-flow.ts";

const driveExtensionPicture = assetUrl("drive-extension.webp");

interface MacSetupStepBodyProps {
  readonly flow: MacSetupFlow;
  readonly step: MacSetupStep;
}

/** What a step is about, and how it stands. */
export function MacSetupStepBody({ flow, step }: MacSetupStepBodyProps): ReactNode {
  switch (step) {
    case "drive":
      return <DriveStep flow={flow} />;
    case "tools":
      return <ToolsStep flow={flow} />;
    case "agents":
      return <AgentsStep flow={flow} />;
    case "background":
      return <BackgroundStep flow={flow} />;
    case "finish":
      return <FinishStep flow={flow} />;
    default:
      return step satisfies never;
  }
}

interface StepProps {
  readonly flow: MacSetupFlow;
}

function DriveStep({ flow: { setup, driveOn, openSettings } }: StepProps) {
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

function ToolsStep({ flow: { setup, toolsReady, installing, install } }: StepProps) {
  const tools = setup?.tools;
  const hasSize = !installing && !toolsReady && !!tools?.size;
  return (
    <>
      <p>
        Install common tools that Zumo uses to work with files.
        {hasSize && ` About ${formatMegabytes(tools.size)}.`}
      </p>
      <ToolPackageList packages={tools?.packages ?? []} />
      {toolsReady ? (
        <StateLine state="done" text="Installed." />
      ) : installing ? (
        <ToolsInstallProgress tools={tools} />
      ) : (
        tools?.state === LocalToolsState.FAILED && (
          <ErrorNotice variant="banner">
            {isPresentableMessage(tools.message) ? tools.message : "Zumo’s tools didn’t install."}
          </ErrorNotice>
        )
      )}
      <ActionError action={install} />
    </>
  );
}

function AgentsStep({ flow }: StepProps) {
  const { agents, agentsAnswered, agentsError, checkingAgents, checkAgents, chosen, pick } = flow;
  return (
    <>
      <p>Zumo can run these on this Mac with your own sign-in.</p>
      {agents.length > 0 && (
        <div className="-mx-2">
          {agents.map(({ kind }) => (
            <CheckRow key={kind} checked={chosen(kind)} onCheckedChange={(isChosen) => pick(kind, isChosen)}>
              {kind === LocalAgentKind.CODEX ? (
                <CodeFileIcon size={iconSize.md} />
              ) : (
                <TerminalIcon size={iconSize.md} />
              )}
              {kind === LocalAgentKind.CODEX ? "Codex" : "Claude Code"}
            </CheckRow>
          ))}
        </div>
      )}
      {!agentsAnswered &&
        (agentsError && !checkingAgents ? (
          <ErrorNotice variant="banner" error={agentsError} retry={checkAgents} />
        ) : (
          <StateLine state="working" text="Looking for Claude Code and Codex…" />
        ))}
    </>
  );
}

function BackgroundStep({ flow: { mac, allowed, openBackgroundSettings } }: StepProps) {
  const isLater = mac?.background === LocalComputerBackground.NEXT_LOGIN;
  return (
    <>
      <p>
        In System Settings, turn on <Strong>Zumo</Strong> under Allow in the Background, so Zumo keeps working
        on this Mac after you quit it.
      </p>
      {allowed ? (
        <StateLine
          state="done"
          text={
            isLater
              ? "Zumo keeps working after you quit it, from your next login."
              : "Zumo keeps working after you quit it."
          }
        />
      ) : (
        openBackgroundSettings.isSuccess && (
          <StateLine state="working" text="Waiting for you to turn on Zumo in System Settings…" />
        )
      )}
      <ActionError action={openBackgroundSettings} />
    </>
  );
}

function FinishStep({ flow }: StepProps) {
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

function EnrollmentLine({ flow, name }: StepProps & { readonly name: string }) {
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
function troubledDrive({ mac }: MacSetupFlow) {
  if (mac?.state !== LocalComputerState.CONNECTED || !mac.drive) return undefined;
  const { UNSPECIFIED, STARTING, MOUNTED } = LocalDriveState;
  const { state } = mac.drive;
  return state === UNSPECIFIED || state === STARTING || state === MOUNTED ? undefined : mac.drive;
}

function MissingTools({ flow: { setup, installing, go } }: StepProps) {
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

interface LineWithWayProps {
  readonly state: TaskState;
  readonly text: string;
  /** What leads to the cure. */
  readonly way: string | undefined;
  readonly pending?: boolean;
  readonly onWay: () => void;
}

function LineWithWay({ state, text, way, pending, onWay }: LineWithWayProps) {
  return (
    <StateLine
      state={state}
      text={
        <>
          {text}{" "}
          {way !== undefined && (
            <Button variant="link" size="body" pending={pending} onClick={onWay}>
              {way}
            </Button>
          )}
        </>
      }
    />
  );
}

function ActionError({ action }: { readonly action: { readonly error: unknown } }) {
  return !!action.error && <ErrorNotice variant="banner" error={action.error} />;
}

function Strong({ children }: { readonly children: ReactNode }) {
  return <strong className="font-semibold">{children}</strong>;
}
