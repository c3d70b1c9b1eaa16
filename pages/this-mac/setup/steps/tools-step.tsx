import { LocalToolsState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { isPresentableMessage } from "~/pages/api/errors.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatMegabytes } from "../../mac-texts.ts";
import { StateLine } from "../../state-line.tsx";
import { ToolPackageList, ToolsInstallProgress } from "../tools-install.tsx";
import type { MacSetupFlow } from "../use-mac-setup-flow.ts";
import { ActionError } from "./step-parts.tsx";

interface Props {
  readonly flow: Pick<MacSetupFlow, "setup" | "toolsReady" | "installing" | "install">;
}

/** Installs what tasks work with. */
export function ToolsStep({ flow: { setup, toolsReady, installing, install } }: Props) {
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
