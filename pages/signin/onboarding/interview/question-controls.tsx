/*
 * Picks the control that fits the open question and turns what the person does there into an
 * answer. Computers, invitations and plans have controls of their own; the rest is answered with
 * option buttons, a text field or both. With a single choice a click answers at once, while
 * several choices gather until Done is pressed or typed words are sent along with them.
 */
import { useState } from "react";
import type { LocalComputer } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { type InterviewQuestion, OnboardingStepKind } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ComputerChoice } from "./computer-choice.tsx";
import { InviteEmailsControl } from "./invite-emails-control.tsx";
import type { OfferedPlan } from "./offered-plans.ts";
import type { OnAnswer } from "./on-answer.ts";
import { PlanChoice } from "./plan-choice.tsx";
import { InterviewTextAnswer } from "./text-answer.tsx";
import { useTypedAnswer } from "./typed-answer.ts";

interface QuestionControlsProps {
  readonly question: InterviewQuestion;
  readonly mac: LocalComputer | undefined;
  readonly offered: readonly OfferedPlan[];
  readonly onAnswer: OnAnswer;
}

/** The ways to answer a question. They start afresh with every question. */
export function InterviewQuestionControls({ question, mac, offered, onAnswer }: QuestionControlsProps) {
  // A control that this switch doesn't know also falls through to the options, so a question of a
  // newer kind still gets its buttons or text field.
  switch (question.control) {
    case OnboardingStepKind.COMPUTER:
      return <ComputerChoice mac={mac} onAnswer={onAnswer} />;
    case OnboardingStepKind.INVITE:
      return <InviteEmailsControl onAnswer={onAnswer} />;
    case OnboardingStepKind.PLAN:
      return <PlanChoice question={question} offered={offered} onAnswer={onAnswer} />;
    case OnboardingStepKind.UNSPECIFIED:
    case OnboardingStepKind.CHOICE:
    case OnboardingStepKind.CHOICES:
    case OnboardingStepKind.TEXT:
    default:
      return <OptionChoice question={question} onAnswer={onAnswer} />;
  }
}

const longestAnswer = 1000;
const separator = ", ";

function OptionChoice({ question, onAnswer }: Pick<QuestionControlsProps, "question" | "onAnswer">) {
  const { text, control, options, other, placeholder } = question;
  // The interview withholds the question while a turn runs, which takes the controls off the
  // screen. That is why the picks of one question don't reach the next.
  const [picked, setPicked] = useState<readonly string[]>([]);
  const [typed] = useTypedAnswer();
  const [hasOther, setOther] = useState(false);
  // A draft left from before a reload opens the field by itself, so words already written aren't
  // hidden behind the button for other answers.
  const isWriting = control === OnboardingStepKind.TEXT || hasOther || typed !== "";
  const isMultiple = control === OnboardingStepKind.CHOICES;
  // Picks and typed words are sent as one string and share its limit. "Design" and "Sales" join to
  // 13 characters, and the separator before the typed words makes 15, which leaves 985 of 1000 for
  // the field.
  const taken = picked.length ? picked.join(separator).length + separator.length : 0;
  const toggle = (label: string) =>
    setPicked(picked.includes(label) ? picked.filter((one) => one !== label) : [...picked, label]);
  return (
    <div className="flex flex-col gap-3">
      {(options.length > 0 || other) && (
        <div className="flex flex-wrap gap-2">
          {options.map(({ label }) => (
            <Button
              key={label}
              size="sm"
              round
              variant={picked.includes(label) ? "primary" : "secondary"}
              aria-pressed={isMultiple ? picked.includes(label) : undefined}
              onClick={() => (isMultiple ? toggle(label) : onAnswer(label))}
            >
              {label}
            </Button>
          ))}
          {other && !isWriting && (
            <Button size="sm" round variant="ghost" onClick={() => setOther(true)}>
              {other}…
            </Button>
          )}
          {isMultiple && picked.length > 0 && (
            <Button size="sm" round variant="inverse" onClick={() => onAnswer(picked.join(separator))}>
              Done
            </Button>
          )}
        </div>
      )}
      {isWriting && (
        <InterviewTextAnswer
          label={text}
          placeholder={placeholder}
          maxLength={longestAnswer - taken}
          onSend={(words) => onAnswer([...picked, words].join(separator))}
        />
      )}
    </div>
  );
}
