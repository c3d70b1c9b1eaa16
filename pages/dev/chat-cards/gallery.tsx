/*
 * Builds the gallery's situations of a question card from sample questions. Each kind of question
 * yields two entries, one with answers under the pointer and one with the free field open. An
 * entry holds a render function, so its card is made when it is drawn; a scripted driver around
 * the card then brings it into its moment.
 */
import type { ReactNode } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { QuestionCard } from "~/pages/agent-work/asks/questions/question-card.tsx";
import { useColorScheme } from "~/pages/base/theme.ts";
import { questions } from "../simulator/questions.ts";
import { type AnswerStep, ScriptedAnswerDriver } from "./scripted-answer-driver.tsx";

/** One situation of a chat card. */
export interface ChatCardEntry {
  /**
   * Serves as the React key on the page and as the search key in the tests, so it has to be
   * unique, also among the further samples.
   */
  readonly name: string;
  /** The source file and the component that it shows. */
  readonly file: string;
  readonly when: string;
  readonly render: () => ReactNode;
}

/**
 * The cards ask for their data under this id, and the page and the samples fill the cache under
 * it. They have to use the same one.
 */
export const cardsWorkspaceId = "6f1f0c1e-52a4-4f0e-9d0a-0c6a8a3e7b10";

/**
 * The first word or words begin the names of the entries: "Options" gives "Options, pointed at"
 * and "Options, field open".
 */
const kinds = [
  ["Options", questions.options],
  ["Several picks", questions.multiple],
  ["Options that cost money", questions.paid],
  ["Picture picks", questions.images],
  ["Sketched directions", questions.sketches],
] as const;

export const chatCardGallery: readonly ChatCardEntry[] = kinds.flatMap(([kind, question]) => [
  {
    name: `${kind}, pointed at`,
    file: "asks/questions/option-list · OptionList",
    when: "An answer under the pointer, and Something else under it.",
    // Answers count from 0, so options.length is one past the last option and reaches Something
    // else. With three options, 0 to 2 are the options and 3 is the field.
    render: () => (
      <div className="grid gap-4">
        <DrivenCard question={question} suffix="-hover" steps={[{ act: "hover", answer: 1 }]} />
        <DrivenCard
          question={question}
          suffix="-hover-other"
          steps={[{ act: "hover", answer: question.options.length }]}
        />
      </div>
    ),
  },
  {
    name: `${kind}, field open`,
    file: "asks/questions/answer-field · AnswerField",
    when: "Something else pressed: the same box is the field, focused, with what was typed.",
    render: () => <DrivenCard question={question} suffix="-open" steps={openSteps(question)} />,
  },
]);

/**
 * With several picks allowed, the first and third options are picked before the field is opened,
 * so such a question needs at least three options. A single choice goes straight to the field.
 */
function openSteps({ multiple }: Question): readonly AnswerStep[] {
  const typed = (text: string): readonly AnswerStep[] => [{ act: "open" }, { act: "type", text }];
  return multiple
    ? [{ act: "pick", answer: 0 }, { act: "pick", answer: 2 }, ...typed("Square crops too")]
    : typed("Something warmer");
}

interface DrivenCardProps {
  readonly question: Question;
  /** Unsent answers are kept by the question's id, so each card in each scheme has one of its own. */
  readonly suffix: string;
  readonly steps: readonly AnswerStep[];
}

function DrivenCard({ question, suffix, steps }: DrivenCardProps) {
  // Both schemes can be on the page at once. A question q1 with the suffix -open becomes
  // q1-open-light in one column and q1-open-dark in the other, so what is typed in one does not
  // appear in the other.
  const scheme = useColorScheme();
  return (
    <ScriptedAnswerDriver steps={steps}>
      <QuestionCard
        workspaceId={cardsWorkspaceId}
        question={{ ...question, id: `${question.id}${suffix}-${scheme}` }}
        from=""
        onDone={() => undefined}
      />
    </ScriptedAnswerDriver>
  );
}
