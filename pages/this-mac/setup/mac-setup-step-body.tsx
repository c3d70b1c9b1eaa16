import type { ReactNode } from "react";
import type { MacSetupStep } from "./setup-order.ts";
import { AgentsStep } from "./steps/agents-step.tsx";
import { BackgroundStep } from "./steps/background-step.tsx";
import { DriveStep } from "./steps/drive-step.tsx";
import { FinishStep } from "./steps/finish-step.tsx";
import { ToolsStep } from "./steps/tools-step.tsx";
import type { MacSetupFlow } from "./use-mac-setup-flow.ts";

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
