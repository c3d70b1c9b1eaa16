import { useQuery } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { type FormEvent, useEffect, useState } from "react";
import { LocalComputerState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { Look, Personality } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { userClient } from "~/pages/api/clients.ts";
import { needsOnboarding, sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { botLooks } from "~/pages/base/look-media.ts";
import { keepPendingLink } from "~/pages/base/pending-links.ts";
import { useThisMacStream } from "~/pages/base/this-mac-stream.ts";
import { LookCarousel } from "~/pages/settings/looks/look-carousel.tsx";
import { LookPalette } from "~/pages/settings/looks/look-palette.tsx";
import { useHasThisMac } from "~/pages/this-mac/has-this-mac.ts";
import { Button } from "~/pages/ui/button.tsx";
import { SendButton } from "~/pages/ui/icon-button.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { type BotChoices, defaultBotName, ownPersonality, useBotChoices } from "./bot-choices.ts";
import { OnboardingCornerActions } from "./corner-actions.tsx";
import { OnboardingInterview } from "./interview/onboarding-interview.tsx";
import { OnboardingFrame, type OnboardingStep } from "./onboarding-frame.tsx";
import { nameOf } from "./person-name.ts";
import { PersonalityPicker } from "./personality-picker.tsx";
import { UnboxButton } from "./unbox-button.tsx";
import { useLeave, useReturnToWorkspaces } from "./use-leave.ts";
import { useStart } from "./use-start.ts";

const route = getRouteApi("/onboarding");

/** How long a new colour's look may take to be painted. */
const paintingMs = 1500;
const longestName = 40;
const nothing: ReadonlySet<string> = new Set();

/** A newcomer unboxes a bot, names and dresses it, and is then interviewed by it. */
export function OnboardingFlow() {
  const { step = "unbox" } = route.useSearch();
  const navigate = useNavigate();
  const leave = useLeave();
  const { data: session } = useQuery(sessionQuery);
  const isDue = !!session && needsOnboarding(session);
  const { start, site } = useStart(isDue);
  const [isEnding, setEnding] = useState(false);
  useReturnToWorkspaces(!!session && !isDue && !isEnding);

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
  const bot = useBotChoices(session?.user?.id ?? "", looks.data?.looks ?? []);
  const [painting, setPainting] = useState(nothing);
  useEffect(() => {
    if (!painting.size) return undefined;
    const timer = setTimeout(() => setPainting(nothing), paintingMs);
    return () => clearTimeout(timer);
  }, [painting]);

  const [corner, setCorner] = useState<HTMLElement | null>(null);
  const { mac } = useThisMacStream(useHasThisMac());
  const go = (next: OnboardingStep) => {
    keepPendingLink();
    void navigate({ to: "/onboarding", search: { step: next } });
  };
  return (
    <OnboardingFrame
      step={step}
      corner={
        <OnboardingCornerActions
          hold={setCorner}
          skip={async () => {
            await start();
            await userClient.completeOnboarding({
              userName: nameOf(session?.user),
              agentName: defaultBotName,
              agentAvatar: botLooks[0]!.id,
            });
          }}
          leave={leave}
        />
      }
      above={step !== "unbox" && <Heading step={step} bot={bot} onNamed={() => go("interview")} />}
      stage={
        <>
          <LookCarousel
            choices={bot.looks}
            selected={bot.selected}
            playing={step !== "unbox"}
            picking={step === "customize"}
            holding={painting}
            onChoose={bot.choose}
          />
          {step === "unbox" && <UnboxButton onOpened={() => go("name")} />}
        </>
      }
      below={
        step === "customize" ? (
          <Dressing
            bot={bot}
            colors={looks.data?.looks}
            personalities={personalities.data?.personalities ?? []}
            onPaint={(color) => {
              if (bot.paint(color)) setPainting(new Set([...painting, color]));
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
            mac={mac}
            enrollable={mac?.state === LocalComputerState.NOT_CONNECTED && !mac.disconnected}
            organizationId={session?.activeOrganizationId ?? ""}
            site={site}
            start={start}
            finish={async () => {
              await start();
              await userClient.completeOnboarding(bot.request);
            }}
            leave={() => void leave()}
            corner={corner}
            onEnd={() => setEnding(true)}
          />
        )
      }
    />
  );
}

interface HeadingProps {
  readonly step: OnboardingStep;
  readonly bot: BotChoices;
  readonly onNamed: () => void;
}

function Heading({ step, bot, onNamed }: HeadingProps) {
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (bot.name.trim()) onNamed();
  };
  if (step === "customize") return <h1 className="animate-enter text-page-title">Customize your bot</h1>;
  return (
    <div className="flex w-full max-w-80 animate-enter flex-col items-center gap-5">
      <h1 className="text-page-title">Give your bot a name</h1>
      <form className="flex w-full items-center gap-2" onSubmit={submit}>
        <Input
          aria-label="Bot name"
          size="lg"
          shape="pill"
          placeholder={defaultBotName}
          maxLength={longestName}
          // Naming the bot is all there is to do here.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
          value={bot.name}
          onChange={({ target }) => bot.setName(target.value)}
        />
        <SendButton label="Continue" arrow="right" size="lg" disabled={!bot.name.trim()} />
      </form>
    </div>
  );
}

interface DressingProps {
  readonly bot: BotChoices;
  /** Absent while they load. */
  readonly colors: readonly Look[] | undefined;
  readonly personalities: readonly Personality[];
  readonly onPaint: (color: string) => void;
  readonly onDone: () => void;
}

/** What a bot can be made of, besides its name. */
function Dressing({ bot, colors, personalities, onPaint, onDone }: DressingProps) {
  return (
    <div className="flex w-full animate-enter flex-col items-center gap-5">
      <Button round variant="secondary" onClick={onDone}>
        Done
      </Button>
      <div className="flex w-full max-sm:h-40">
        <LookPalette
          looks={colors}
          color={bot.color}
          onPick={onPaint}
          held={bot.personality === ownPersonality}
        />
      </div>
      {personalities.length > 0 && (
        <PersonalityPicker
          choices={personalities}
          value={bot.personality}
          onValueChange={bot.setPersonality}
          notes={bot.notes}
          onNotesChange={bot.setNotes}
        />
      )}
    </div>
  );
}
