/*
 * Takes somebody who has joined an existing workspace through the interview with its bot. The
 * onboarding is started on arrival, and the workspace it names is looked up in the list of
 * workspaces; the interview appears once both are there. Until then a loading screen shows, or an
 * error with a retry. When the session no longer asks for an introduction, the person is sent back
 * to the workspaces, unless the interview is just ending and leads them on itself.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { userClient } from "~/pages/api/clients/user.ts";
import { sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { EntryPage } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { LookCarousel } from "~/pages/ui/looks/look-carousel.tsx";
import { lookChoices, wornLook } from "~/pages/ui/looks/look-choices.ts";
import { AuthLoadingScreen } from "../entry-states.tsx";
import { defaultBotName } from "./bot-choices.ts";
import { OnboardingCornerActions } from "./corner-actions.tsx";
import { OnboardingInterview } from "./interview/onboarding-interview.tsx";
import { OnboardingFrame } from "./onboarding-frame.tsx";
import { nameOf } from "./person-name.ts";
import { useEnrollableMac } from "./use-enrollable-mac.ts";
import { useLeave, useReturnToWorkspaces } from "./use-leave.ts";

/** The bot of a workspace gets to know somebody who has just joined it. */
export function IntroductionFlow() {
  const queries = useQueryClient();
  const { data: session } = useQuery(sessionQuery);
  // Set as the completion or the skip begins, before the session can change.
  const [isEnding, setEnding] = useState(false);

  const starting = useMutation({
    mutationFn: () => userClient.startOnboarding({}),
    // Starting may change what the session says, so it is fetched again.
    onSuccess: () => queries.invalidateQueries({ queryKey: sessionQuery.queryKey }),
  });
  const begin = useEffectEvent(() => starting.mutate());
  useEffect(() => begin(), []);
  const list = useQuery(workspacesQuery);
  // Before the start has answered, the id to look for is undefined and matches no workspace.
  const workspace = list.data?.workspaces.find(({ id }) => id === starting.data?.workspaceId);
  // Its last words lead on, unless the person was removed from the workspace meanwhile.
  const isLed = isEnding && !!workspace && !session?.needsOnboarding;
  // Completing the onboarding makes the session drop needsIntroduction while the outcome is still
  // on screen. Without isLed the person would be taken away before they could read it.
  useReturnToWorkspaces(!!session && !session.needsIntroduction && !isLed);
  if (workspace)
    return <Introduction workspace={workspace} name={nameOf(session?.user)} onEnd={() => setEnding(true)} />;
  const error = starting.error ?? list.error;
  if (!error) return <AuthLoadingScreen />;
  return (
    <EntryPage>
      <ErrorNotice
        variant="page"
        error={error}
        retry={() => (starting.error ? starting.mutate() : list.refetch())}
        retrying={starting.isPending || list.isFetching}
      />
    </EntryPage>
  );
}

interface IntroductionProps {
  readonly workspace: Workspace;
  readonly name: string;
  readonly onEnd: () => void;
}

function Introduction({ workspace, name, onEnd }: IntroductionProps) {
  const { id: workspaceId, organizationId, agentAvatar, agentColor } = workspace;
  const leave = useLeave();
  const computer = useEnrollableMac();
  // State and not a ref, so that the interview renders again and draws its skip button once the
  // element exists.
  const [corner, setCorner] = useState<HTMLElement | null>(null);
  const looks = lookChoices(agentColor ? [agentColor] : []);
  // The choices are built with the bot's own colour, if it has one, and the carousel gets just the
  // look that the bot wears.
  const look = looks[wornLook(looks, agentAvatar, agentColor)]!;
  // The onboarding has already been started by the parent, so start only hands back the workspace
  // id, and there is no site to wait for. Marked as joined, the interview leaves out invitations
  // and plans.
  return (
    <OnboardingFrame
      step="interview"
      corner={
        <OnboardingCornerActions
          hold={setCorner}
          skip={() => {
            // Comes before the request, so that the session that follows from it doesn't send the
            // person back while they are being led on.
            onEnd();
            return userClient.completeOnboarding({ userName: name });
          }}
          leave={leave}
        />
      }
      stage={<LookCarousel choices={[look]} selected={0} playing />}
      interview={
        <OnboardingInterview
          joined
          botName={workspace.agentName || defaultBotName}
          image={look.image}
          {...computer}
          organizationId={organizationId}
          site={async () => {}}
          start={async () => ({ workspaceId })}
          finish={() => userClient.completeOnboarding({})}
          leave={() => void leave()}
          corner={corner}
          onEnd={onEnd}
        />
      }
    />
  );
}
