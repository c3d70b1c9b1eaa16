/*
 * Works out which step of the setup is on screen and when it gives way to the next. The watched
 * setup, the Mac's own state and the agents check are folded into one progress object, and the
 * functions from setup-order derive the steps, their marks and the next step from it. A satisfied
 * step moves on after a short wait through the same function that is handed out as next. The
 * requests to the local service are mutations that are returned along with the rest.
 */
import { useMutation, useQuery } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import {
  type LocalAgentKind,
  type LocalComputer,
  LocalComputerBackground,
  LocalComputerItem,
  LocalComputerState,
  LocalDriveExtension,
  LocalDriveState,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { localComputerClient } from "~/pages/api/clients/local-computer.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { useLocalComputerSetup } from "~/pages/base/this-mac-stream.ts";
import { macUnsupportedText } from "../mac-texts.ts";
import {
  asksForBackground,
  isStepSatisfied,
  type MacSetupStep,
  nextSetupStep,
  setupStepMark,
  setupStepsFor,
} from "./setup-order.ts";
import { useAgentsChoice } from "./use-agents-choice.ts";

/** Long enough to see that a step is done. */
const advanceMs = 700;

const { CONNECTING, CONNECTED } = LocalComputerState;

export type MacSetupFlow = ReturnType<typeof useMacSetupFlow>;

interface MacSetupOptions {
  /** The flow is on screen. */
  readonly open: boolean;
  readonly mac: LocalComputer | undefined;
}

/** Leads the person through what this Mac needs. It starts anew with the view that holds it. */
export function useMacSetupFlow({ open, mac }: MacSetupOptions) {
  const { setup, error: watchError } = useLocalComputerSetup(open);
  const { organization, activeWorkspaceId } = useActivePlace();
  // An unset workspace is an empty string in the message, not undefined, hence || and not ??.
  const workspaceId = mac?.workspaceId || activeWorkspaceId;
  const [current, setCurrent] = useState<MacSetupStep>();
  const [needsApproval, setNeedsApproval] = useState(false);
  // The check starts by itself only on the agents step. Its answer stays available on later steps
  // because this hook keeps observing the query, and hasNoAgents is still needed there to decide
  // about going back.
  const { declined, hasNoAgents, ...choice } = useAgentsChoice(open && current === "agents");
  const actions = useSetupActions(workspaceId, declined);
  const { install, register, enroll } = actions;

  const tools = setup?.tools?.state ?? LocalToolsState.UNSPECIFIED;
  const extension = setup?.extension ?? LocalDriveExtension.UNSPECIFIED;
  const isMounted = mac?.drive?.state === LocalDriveState.MOUNTED;
  const background = mac?.background;
  const progress = {
    current,
    driveOn: extension === LocalDriveExtension.ON || isMounted,
    toolsReady: tools === LocalToolsState.READY,
    installing: tools === LocalToolsState.INSTALLING || install.isPending,
    allowed: background === LocalComputerBackground.ON || background === LocalComputerBackground.NEXT_LOGIN,
    needsApproval,
    hasNoAgents,
    finished: mac?.state === CONNECTED && isMounted,
  };
  const begun = enroll.isPending || mac?.state === CONNECTING || mac?.state === CONNECTED;

  const isChecked = extension !== LocalDriveExtension.UNSPECIFIED && tools !== LocalToolsState.UNSPECIFIED;
  // State is set while rendering, so React renders again with the step before it shows anything;
  // once a step is set the condition no longer holds. Both the extension and the tools must be
  // known first, or the step would be picked from states that are merely unspecified.
  if (open && !current && mac && isChecked && !macUnsupportedText(mac.state))
    setCurrent(nextSetupStep(progress));

  const askForBackground = () => {
    // A press and the timer can both get here, and one request is enough.
    if (register.isPending) return;
    register.mutate(undefined, {
      onSuccess(answer) {
        const isWaiting = answer.background === LocalComputerBackground.NEEDS_APPROVAL;
        if (isWaiting) setNeedsApproval(true);
        setCurrent(isWaiting ? "background" : "finish");
      },
      // A failed request doesn't hold up the enrollment: the flow goes to the last step, as it
      // does when no approval is needed.
      onError: () => setCurrent("finish"),
    });
  };
  const next = () => {
    const step = nextSetupStep(progress);
    if (asksForBackground(current, step)) askForBackground();
    else setCurrent(step);
  };

  // The timer calls the newest next, with the progress of that moment, though the effect doesn't
  // list it as a dependency.
  const advance = useEffectEvent(next);
  const hasNothingToChoose = current === "agents" && hasNoAgents;
  const isDone = open && (hasNothingToChoose || isStepSatisfied(current, progress));
  // With no agents there is nothing to see, so the agents step is left at once instead of after
  // 700 ms.
  const waitMs = hasNothingToChoose ? 0 : advanceMs;
  useEffect(() => {
    if (!isDone) return undefined;
    const timer = setTimeout(() => advance(), waitMs);
    // A step that stops being satisfied during the wait drops its timer and stays on screen.
    return () => clearTimeout(timer);
  }, [isDone, waitMs]);

  // Going back leads to the agents step, which would pass straight on again if there were none.
  // Once enrolling has begun, the declined agents are already sent.
  const mayGoBack = (current === "background" || current === "finish") && !hasNoAgents && !begun;
  return {
    ...progress,
    steps: setupStepsFor(progress),
    mark: (step: MacSetupStep) => setupStepMark(step, progress),
    mac,
    setup,
    watchError,
    checkErrors: [
      extension === LocalDriveExtension.UNSPECIFIED ? setup?.extensionError : "",
      tools === LocalToolsState.UNSPECIFIED ? setup?.toolsError : "",
    ].filter((text) => !!text),
    organization,
    workspaceId,
    begun,
    ...choice,
    next,
    back: mayGoBack ? () => setCurrent("agents") : undefined,
    go: setCurrent,
    ...actions,
  };
}

/** What the person asks of this Mac on the way. */
function useSetupActions(workspaceId: string, declined: LocalAgentKind[]) {
  return {
    openSettings: useOpenItem(LocalComputerItem.FILE_SYSTEM_SETTINGS),
    openBackgroundSettings: useOpenItem(LocalComputerItem.BACKGROUND_SETTINGS),
    install: useMutation({ mutationFn: () => localComputerClient.installLocalComputerTools({}) }),
    register: useMutation({
      mutationFn: () => localComputerClient.setLocalComputerBackground({ enabled: true }),
    }),
    enroll: useMutation({
      mutationFn: () =>
        localComputerClient.connectLocalComputer({ workspaceId, replace: false, agents: { declined } }),
    }),
  };
}

function useActivePlace(): { readonly organization: string; readonly activeWorkspaceId: string } {
  const { data: session } = useQuery(sessionQuery);
  const { data: organization = "" } = useQuery({
    ...organizationsQuery,
    // Gives an empty name until the session is known, and when the active organization isn't in
    // the list.
    select: ({ organizations }) =>
      organizations.find(({ id }) => id === session?.activeOrganizationId)?.name ?? "",
  });
  return { organization, activeWorkspaceId: session?.activeWorkspaceId ?? "" };
}

function useOpenItem(item: LocalComputerItem) {
  return useMutation({ mutationFn: () => localComputerClient.openLocalComputerItem({ item }) });
}
