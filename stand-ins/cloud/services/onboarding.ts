import { setTimeout as wait } from "node:timers/promises";
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type InterviewQuestionSchema,
  type InterviewTurnRequest,
  type InterviewTurnResponseSchema,
  OnboardingStepKind,
  type UserService,
} from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { sampleLooks, samplePersonalities } from "~/packages/samples/looks.ts";
import { type Caller, signedIn, workspacesOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { putFile } from "../files/put-file.ts";
import { openRepository } from "../files/repositories.ts";
import { refusal } from "../refusal.ts";
import type { InterviewRecord } from "../records.ts";
import { addOrganization } from "../workspaces.ts";

type OnboardingMethods = Pick<
  ServiceImpl<typeof UserService>,
  | "startOnboarding"
  | "readOnboardingSite"
  | "interviewTurn"
  | "completeOnboarding"
  | "listLooks"
  | "listPersonalities"
>;

type Question = {
  readonly step: string;
  /** How the notebook calls the answer; nothing is noted without one. */
  readonly label?: string;
  readonly question: MessageInitShape<typeof InterviewQuestionSchema>;
  /** Asked of people who set up a studio, not of those who joined one. */
  readonly isForFounders?: boolean;
};

const wordMs = 45;

const questions: readonly Question[] = [
  {
    step: "work",
    label: "Makes",
    question: {
      text: "What do you make most?",
      control: OnboardingStepKind.CHOICES,
      options: ["Films", "Pictures", "Brands", "Music", "Games"].map((label) => ({ label })),
      other: "Something else",
      placeholder: "What you make",
    },
  },
  {
    step: "studio",
    label: "Studio",
    isForFounders: true,
    question: {
      text: "And what is your studio called?",
      control: OnboardingStepKind.TEXT,
      placeholder: "Its name",
    },
  },
  {
    step: "computer",
    question: { text: "Where should I do the heavy work?", control: OnboardingStepKind.COMPUTER },
  },
  {
    step: "team",
    label: "Team",
    isForFounders: true,
    question: { text: "Who works with you? I can invite them.", control: OnboardingStepKind.INVITE },
  },
  {
    step: "plan",
    isForFounders: true,
    question: {
      text: "One last thing: how much do you want to make?",
      control: OnboardingStepKind.PLAN,
      recommendedPlan: "pro",
      planReason: "Enough for a film a week.",
    },
  },
];

/** Setting up a newcomer: their studio, their bot, and the bot's interview. */
export function onboardingMethods(cloud: Cloud): OnboardingMethods {
  return {
    startOnboarding: (_, context) => ({ workspaceId: ownWorkspaceId(cloud, signedIn(cloud, context)) }),

    async readOnboardingSite(_, context) {
      signedIn(cloud, context);
      await wait(wordMs * 10, undefined, { signal: context.signal });
      return {};
    },

    async *interviewTurn(request, context) {
      const caller = signedIn(cloud, context);
      if (!caller.person.needsOnboarding && !caller.person.needsIntroduction)
        throw refusal(Code.FailedPrecondition, "Your bot is set up already.");
      const interview = (cloud.state.interviews[caller.person.id] ??= { asked: [], notes: [] });
      takeAnswer(cloud, caller, interview, request);
      const next = nextQuestion(caller, interview, request);
      if (next) interview.asked.push(next.step);
      cloud.changed();
      yield* speak(context, interview, next);
    },

    completeOnboarding(request, context) {
      const caller = signedIn(cloud, context);
      const { person } = caller;
      const workspaceId = ownWorkspaceId(cloud, caller);
      const workspace = cloud.state.workspaces.find((one) => one.id === workspaceId)!;
      const isFounder = person.needsOnboarding;
      person.name = request.userName?.trim().slice(0, 100) || person.name;
      if (isFounder) {
        workspace.agentName = request.agentName?.trim().slice(0, 100) || workspace.agentName;
        workspace.agentAvatar = request.agentAvatar || workspace.agentAvatar;
        workspace.agentColor = workspace.agentAvatar === "custom" ? (request.agentColor ?? "") : "";
      }
      const personality = samplePersonalities.find((one) => one.id === request.agentPersonality);
      const words = request.agentPersonalityNotes?.trim() || personality?.summary;
      if (words) {
        const own = openRepository(cloud, workspaceId, "personal", person.id);
        const text = `# ${workspace.agentName}\n\n${words}\n`;
        putFile(cloud, own, ".zumo/SOUL.md", Buffer.from(text), { personId: person.id });
      }
      person.needsOnboarding = false;
      person.needsIntroduction = false;
      cloud.changed("workspaces");
      return {};
    },

    listLooks: () => ({ looks: sampleLooks.map((look) => ({ ...look })) }),
    listPersonalities: () => ({ personalities: samplePersonalities.map((one) => ({ ...one })) }),
  };
}

/** The workspace that a newcomer sets up, or the one they joined. */
function ownWorkspaceId(cloud: Cloud, { person, signIn }: Caller): string {
  const workspaces = workspacesOf(cloud, person.id);
  const known = workspaces.find((one) => one.id === signIn.workspaceId) ?? workspaces[0];
  if (known) return known.id;
  const name = `${person.name || person.email.split("@")[0]}’s studio`;
  const { organization, workspace } = addOrganization(cloud, person.id, name);
  signIn.organizationId = organization.id;
  signIn.workspaceId = workspace.id;
  cloud.changed("members");
  return workspace.id;
}

function takeAnswer(
  cloud: Cloud,
  { signIn }: Caller,
  interview: InterviewRecord,
  { answer, skip }: InterviewTurnRequest,
): void {
  const asked = questions.find((one) => one.step === interview.asked.at(-1));
  if (!asked?.label || skip || !answer) return;
  const value = asked.step === "team" ? (answer === "0" ? "Just me" : `${answer} invited`) : answer;
  interview.notes = [
    ...interview.notes.filter((one) => one.step !== asked.step),
    { step: asked.step, label: asked.label, value },
  ];
  if (asked.step !== "studio") return;
  for (const place of [
    cloud.state.organizations.find((one) => one.id === signIn.organizationId),
    cloud.state.workspaces.find((one) => one.id === signIn.workspaceId),
  ])
    if (place) place.name = answer.slice(0, 100);
}

/** The next question that the app can show; nothing ends the interview. */
function nextQuestion(
  { person }: Caller,
  interview: InterviewRecord,
  { controls, answer, skip }: InterviewTurnRequest,
): Question | undefined {
  const last = questions.find((one) => one.step === interview.asked.at(-1));
  // An app that starts over, or tries a turn again, hears its question once more.
  if (last && !answer && !skip) return last;
  return questions.find(({ step, isForFounders, question: { control } }) => {
    const isPlain =
      control === OnboardingStepKind.CHOICES ||
      control === OnboardingStepKind.CHOICE ||
      control === OnboardingStepKind.TEXT;
    return (
      !interview.asked.includes(step) &&
      (person.needsOnboarding || !isForFounders) &&
      (isPlain || controls.includes(control!))
    );
  });
}

async function* speak(
  { signal }: HandlerContext,
  interview: InterviewRecord,
  next: Question | undefined,
): AsyncGenerator<MessageInitShape<typeof InterviewTurnResponseSchema>> {
  const words = next?.question.text ?? "That’s all I need. Let’s make something.";
  if (interview.notes.length > 0) yield { event: { case: "notebook", value: { lines: interview.notes } } };
  const pieces = words.split(" ");
  for (const index of pieces.keys()) {
    await wait(wordMs, undefined, { signal });
    yield { event: { case: "text", value: pieces.slice(0, index + 1).join(" ") } };
  }
  yield next
    ? { event: { case: "question", value: next.question } }
    : { event: { case: "closing", value: words } };
}
