/*
 * Draws one checklist line while an install of the tools is under way or has failed, and nothing
 * otherwise. Until the person asks for an install, the toolbox state that came with the Mac
 * decides; once the install mutation has left idle, the followed setup does. Reaching the ready
 * state resets that mutation, which hands the decision back to the toolbox state.
 */
import { useEffect } from "react";
import {
  type LocalComputer,
  LocalToolboxState,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { isPresentableMessage } from "~/pages/api/errors.ts";
import { useLocalComputerSetup } from "~/pages/base/this-mac-stream.ts";
import { Button } from "~/pages/ui/button.tsx";
import { MacChecklistItem } from "./mac-checklist-item.tsx";
import type { MacActions } from "./use-mac-actions.ts";

interface ToolsLineProps {
  readonly mac: LocalComputer;
  readonly install: MacActions["install"];
}

/** The tools, while they are missing or on their way. */
export function ToolsLine({ mac: { toolbox }, install }: ToolsLineProps) {
  const hasFailed = toolbox?.state === LocalToolboxState.FAILED;
  const { isIdle, isPending, reset } = install;
  const { setup } = useLocalComputerSetup(!isIdle || hasFailed);
  const state = setup?.tools?.state;
  // A ready state seen while the request is still in flight doesn't count, since it may date from
  // before the request.
  const isInstalled = !isIdle && !isPending && state === LocalToolsState.READY;
  useEffect(() => {
    if (isInstalled) reset();
  }, [isInstalled, reset]);

  if (isIdle ? !hasFailed : isInstalled) return null;
  // Bridges the gap between an accepted request and the first setup, when the state is undefined
  // and the line would otherwise report a failure.
  const isStarting = isPending || (install.isSuccess && !setup);
  if (!isIdle && (isStarting || state === LocalToolsState.INSTALLING))
    return <MacChecklistItem>Installing Zumo’s tools…</MacChecklistItem>;
  const message = isIdle ? toolbox?.message : setup?.tools?.message || setup?.toolsError;
  return (
    <MacChecklistItem
      action={
        <Button variant="secondary" size="sm" onClick={() => install.mutate()}>
          Try again
        </Button>
      }
    >
      {message && isPresentableMessage(message) ? message : "Zumo’s tools didn’t install."}
    </MacChecklistItem>
  );
}
