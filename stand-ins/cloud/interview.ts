/*
 * Leads a new person through a short interview, one turn per request. A turn takes the answer to
 * the open question, picks the next one, stores the progress and then streams the words, ending
 * with a question or a closing. Progress lives in the cloud's state under the person's id, and
 * `open` names the question that waits for an answer. Since it is stored before the words are
 * streamed, a turn that breaks off can be asked for again.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { longestName } from "~/packages/agreed/limits.ts";
import {
  type InterviewQuestionSchema,
  type InterviewTurnRequest,
  type InterviewTurnResponseSchema,
  OnboardingStepKind,
} from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import type { Caller } from "./caller.ts";
import type { Cloud } from "./cloud.ts";
import { firstLetters } from "./first-letters.ts";
import type { InterviewRecord, PersonRecord } from "./records.ts";

type TurnEvent = MessageInitShape<typeof InterviewTurnResponseSchema>["event"];

interface Question {
  readonly step: string;
  /** How the notebook calls the answer; nothing is noted without one. */
  readonly label?: string;
  readonly question: MessageInitShape<typeof InterviewQuestionSchema>;
  /** Asked of people who set up a studio, not of those who joined one. */
  readonly isForFounders?: boolean;
}

/**
 * The order here is the order of asking. A step is also the key for the notes and for what was
 * asked already.
 */
const questions: readonly Question[] = [
  {
    step: "name",
    question: {
      text: "What should I call you?",
      control: OnboardingStepKind.TEXT,
      placeholder: "Your name",
    },
  },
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
    step: "wish",
    label: "First",
    question: {
      text: "What should we make first?",
      control: OnboardingStepKind.CHOICE,
      options: ["Something new", "Something half done", "I’m only looking around"].map((label) => ({
        label,
      })),
      other: "Tell me",
      placeholder: "In a few words",
    },
  },
  {
    step: "computer",
    label: "Works on",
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
    label: "Plan",
    isForFounders: true,
    question: {
      text: "One last thing: how much do you want to make?",
      control: OnboardingStepKind.PLAN,
      recommendedPlan: "pro",
      planReason: "Enough for a film a week.",
    },
  },
];

const wordMs = 45;
const readingMs = 1200;
/**
 * Matches only a whole first part of the domain: "me." at the start counts, but neither
 * "home.example" nor "menu.example" does. Such a domain says nothing about a person's studio.
 */
const mailProviders = /^(?:gmail|googlemail|icloud|me|outlook|hotmail|yahoo|proton|gmx)\./;

/** Takes an answer and goes on: to the next question that the app can show, or to the last words. */
export async function* interviewTurn(
  cloud: Cloud,
  caller: Caller,
  request: InterviewTurnRequest,
  signal: AbortSignal,
): AsyncGenerator<TurnEvent> {
  const { person } = caller;
  const interview = (cloud.state.interviews[person.id] ??= { asked: [], open: "", notes: [] });
  const site = person.email.split("@")[1]!;
  // Read before a question is added to `asked` below, so only the first turn greets and looks at
  // the site.
  const isFirst = interview.asked.length === 0;
  if (isFirst && person.needsOnboarding && !mailProviders.test(site)) {
    yield { case: "readingSite", value: site };
    await cloud.pause(readingMs, signal);
    note(interview, { step: "site", label: "Site", value: site });
  }
  // Must come before the choice of the next question: it closes the open one and may set the name,
  // and both decide what is asked next.
  takeAnswer(cloud, caller, interview, request);
  const next = nextQuestion(person, interview, request.controls);
  // An empty string matches no step, so after the closing a further answer is ignored.
  interview.open = next?.step ?? "";
  // A question that is repeated because it stayed open is not listed twice.
  if (next && !interview.asked.includes(next.step)) interview.asked.push(next.step);
  cloud.changed();

  const { question } = next ?? {};
  const words = question?.text ?? "That’s all I need. Let’s make something.";
  const text = isFirst ? `Hi, I’m ${request.agentName || "Zumo"}. ${words}` : words;
  // Sends the whole notebook each time, not just the new line.
  if (interview.notes.length > 0) yield { case: "notebook", value: { lines: interview.notes } };
  const pieces = text.split(" ");
  // Each event carries the whole text so far, not the new word alone: "What", then "What should",
  // then "What should I".
  for (const index of pieces.keys()) {
    await cloud.pause(wordMs, signal);
    yield { case: "text", value: pieces.slice(0, index + 1).join(" ") };
  }
  // The question goes out with the text as spoken, greeting included, so it agrees with the words
  // streamed before.
  yield question ? { case: "question", value: { ...question, text } } : { case: "closing", value: text };
}

/** An app that starts over, or tries a turn again, brings no answer, and its question stays open. */
function takeAnswer(
  cloud: Cloud,
  { person, signIn }: Caller,
  interview: InterviewRecord,
  { answer, skip }: InterviewTurnRequest,
): void {
  const asked = questions.find(({ step }) => step === interview.open);
  if (!asked || !(answer || skip)) return;
  interview.open = "";
  // A skipped question is closed but leaves no note; being in `asked`, it doesn't come back.
  if (skip) return;
  if (asked.step === "name") person.name = firstLetters(answer, longestName);
  if (!asked.label) return;
  note(interview, { step: asked.step, label: asked.label, value: noted(asked.step, answer) });
  if (asked.step !== "studio") return;
  // The studio's name goes to both the organization and the workspace of this sign-in, where they
  // exist.
  for (const place of [
    cloud.state.organizations.find((one) => one.id === signIn.organizationId),
    cloud.state.workspaces.find((one) => one.id === signIn.workspaceId),
  ])
    if (place) place.name = firstLetters(answer, longestName);
}

function note(interview: InterviewRecord, line: InterviewRecord["notes"][number]): void {
  // A new answer to a step replaces the old line and moves to the end.
  interview.notes = [...interview.notes.filter(({ step }) => step !== line.step), line];
}

/** What the notebook says of an answer that was made for programs. */
function noted(step: string, answer: string): string {
  switch (step) {
    case "team":
      return answer === "0" ? "Just me" : `${answer} invited`;
    case "computer":
      return answer === "this_mac" ? "This Mac" : "Cloud computers";
    case "plan":
      // Plans arrive as lowercase ids, so "pro" is noted as "Pro".
      return answer.charAt(0).toUpperCase() + answer.slice(1);
    default:
      return answer;
  }
}

function nextQuestion(
  { name, needsOnboarding }: PersonRecord,
  { asked, open }: InterviewRecord,
  controls: readonly OnboardingStepKind[],
): Question | undefined {
  const { CHOICE, CHOICES, TEXT } = OnboardingStepKind;
  // Text and choices are taken as known to every app; the other controls count only when the
  // request lists them. A question left out for this reason isn't marked as asked, so an app that
  // can show it may still get it.
  const shown = new Set([CHOICE, CHOICES, TEXT, ...controls]);
  // The name is asked only while there is none, and the founders' questions only while the person
  // needs onboarding.
  const possible = questions.filter(
    ({ step, isForFounders, question }) =>
      (step !== "name" || !name) && (needsOnboarding || !isForFounders) && shown.has(question.control!),
  );
  // An open question comes first, so a turn without an answer repeats it. Otherwise the first one
  // not yet asked follows, and undefined means the interview is over.
  return possible.find(({ step }) => step === open) ?? possible.find(({ step }) => !asked.includes(step));
}
