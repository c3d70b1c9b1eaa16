/*
 * Leads a newcomer from unboxing a bot through naming and dressing it to the interview. The step
 * lives in the route's search, and the same frame stays around all of them while its slots change
 * with the step. Unboxing leads to the name, the name to the interview, and dressing can be
 * entered from either of these and returns to the name. The choices made on the way are sent when
 * the interview completes, whereas skipping sends defaults.
 */
import { useQuery } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { useState } from "react";
import { userClient } from "~/pages/api/clients/user.ts";
import { needsOnboarding, sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { botLooks } from "~/pages/base/look-media.ts";
import { keepPendingLink } from "~/pages/base/pending-links.ts";
import { Button } from "~/pages/ui/button.tsx";
import { LookCarousel } from "~/pages/ui/looks/look-carousel.tsx";
import { defaultBotName, useBotChoices } from "./bot-choices.ts";
import { BotDressing } from "./bot-dressing.tsx";
import { BotHeading } from "./bot-heading.tsx";
import { OnboardingCornerActions } from "./corner-actions.tsx";
import { OnboardingInterview } from "./interview/onboarding-interview.tsx";
import { OnboardingFrame, type OnboardingStep } from "./onboarding-frame.tsx";
import { nameOf } from "./person-name.ts";
import { UnboxButton } from "./unbox-button.tsx";
import { useEnrollableMac } from "./use-enrollable-mac.ts";
import { useLeave, useReturnToWorkspaces } from "./use-leave.ts";
import { usePainting } from "./use-painting.ts";
import { useStart } from "./use-start.ts";

const route = getRouteApi("/onboarding");

/** A newcomer unboxes a bot, names and dresses it, and is then interviewed by it. */
export function OnboardingFlow() {
  const { step = "unbox" } = route.useSearch();
  const navigate = useNavigate();
  const leave = useLeave();
  const { data: session } = useQuery(sessionQuery);
  // False while the session is still loading, so neither the looks nor the personalities are
  // requested before it is known that the person needs them.
  const isDue = !!session && needsOnboarding(session);
  const { start, site } = useStart(isDue);
  /** Where the person is led on from. Whoever goes back from there meets a step that is over. */
  const [ending, setEnding] = useState<OnboardingStep>();
  // Somebody whose onboarding is over is sent to the workspaces, except on the step they are being
  // led on from. If the interview ended it, "interview" holds them there, but going back to "name"
  // no longer matches and sends them away.
  useReturnToWorkspaces(!!session && !isDue && ending !== step);

  const looks = useQuery({
    queryKey: queryKeys.looks(),
    queryFn: ({ signal }) => userClient.listLooks({}, { signal }),
    enabled: isDue,
  });
  const personalities = useQuery({
    queryKey: queryKeys.personalities(),
    queryFn: ({ signal }) => userClient.listPersonalities({}, { signal }),
    enabled: isDue,
  });
  // Until the session and the looks have loaded, this works with an empty id and no looks.
  const bot = useBotChoices(session?.user?.id ?? "", looks.data?.looks ?? []);
  const [painting, paint] = usePainting();

  // Filled by the corner actions and read by the interview, which draws its own skip button into
  // it. As state it brings about the render that the button needs.
  const [corner, setCorner] = useState<HTMLElement | null>(null);
  const computer = useEnrollableMac();
  const go = (next: OnboardingStep) => {
    keepPendingLink();
    // The search is replaced as a whole, so no other parameter is carried from one step to the
    // next.
    void navigate({ to: "/onboarding", search: { step: next } });
  };
  // Looks can be chosen in the carousel only while dressing. Going there from the interview takes
  // the interview off the screen, which aborts its running turn; a half-written answer stays in
  // its draft.
  return (
    <OnboardingFrame
      step={step}
      corner={
        <OnboardingCornerActions
          hold={setCorner}
          skip={async () => {
            // The step is marked first, because completing changes the session, and an unmarked
            // step would send the person back to the workspaces at once.
            setEnding(step);
            // The onboarding has to be started before it can be completed, and finish below keeps
            // the same order.
            await start();
            // Whoever skips gets the default name and the first look, even if they had already
            // chosen others.
            await userClient.completeOnboarding({
              userName: nameOf(session?.user),
              agentName: defaultBotName,
              agentAvatar: botLooks[0]!.id,
            });
          }}
          leave={leave}
        />
      }
      above={
        step !== "unbox" && (
          <BotHeading isDressing={step === "customize"} bot={bot} onNamed={() => go("interview")} />
        )
      }
      stage={
        <>
          <LookCarousel
            choices={bot.looks}
            selected={bot.selected}
            playing={step !== "unbox"}
            holding={painting}
            onChoose={step === "customize" ? bot.choose : undefined}
          />
          {step === "unbox" && <UnboxButton onOpened={() => go("name")} />}
        </>
      }
      below={
        step === "customize" ? (
          <BotDressing
            bot={bot}
            colors={looks.data?.looks}
            personalities={personalities.data?.personalities ?? []}
            onPaint={(color) => {
              // The painting is played only if the choice reports that it took the colour.
              if (bot.paint(color)) paint(color);
            }}
            onDone={() => go("name")}
          />
        ) : (
          step !== "unbox" && (
            <Button round variant="secondary" onClick={() => go("customize")}>
              Customize
            </Button>
          )
        )
      }
      interview={
        step === "interview" && (
          <OnboardingInterview
            botName={bot.botName}
            image={(bot.look.clip ? bot.look : botLooks[0]!).image}
            {...computer}
            organizationId={session?.activeOrganizationId ?? ""}
            site={site}
            start={start}
            finish={async () => {
              // The interview calls this after the invitations have been tried, so a refused
              // invitation doesn't keep the bot's name and look from being saved.
              await start();
              await userClient.completeOnboarding(bot.request);
            }}
            leave={() => void leave()}
            corner={corner}
            onEnd={() => setEnding(step)}
          />
        )
      }
    />
  );
}
