import type { ReactNode } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { Button, ButtonCount } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { GrowOnResize } from "~/pages/ui/grow.tsx";
import { WriteIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { DrawMode } from "../sketches/sketch-view.tsx";
import { type AnswerChange, type AnswerDraft, isPricedQuestion, optionPrice } from "./answer-drafts.ts";
import { AnswerField } from "./answer-field.tsx";
import { optionPriceText } from "./option-cost.tsx";
import { CheckMark, type OpenFile, OptionList } from "./option-list.tsx";

/** One option by itself, what was typed or picked together, what the question's page sends, or nothing at all. */
export type Answer =
  | { readonly kind: "option"; readonly label: string }
  | { readonly kind: "words" }
  | { readonly kind: "page"; readonly send: () => Promise<unknown> }
  | { readonly kind: "skip" };

/** An answer that went out. */
type SentAnswer = Answer & {
  /** The service hasn't taken it yet. */
  readonly isArriving: boolean;
};

interface QuestionOptionsProps {
  readonly workspaceId: string;
  readonly question: Question;
  readonly draft: AnswerDraft;
  readonly onChange: (change: AnswerChange) => void;
  readonly sent: SentAnswer | undefined;
  readonly onAnswer: (answer: Answer) => void;
  readonly onOpenFile: OpenFile | undefined;
  /** Why the last answer didn't go through. */
  readonly error: unknown;
  /** The agent is still writing them. */
  readonly drafting: boolean;
  readonly draw: DrawMode;
  /** The field for other answers, and the buttons. */
  readonly tail: boolean;
  readonly tailEnters: boolean;
}

/** The ways to answer a question: its options, and the person's own words. */
export function QuestionOptions(props: QuestionOptionsProps) {
  const { workspaceId, question, draft, onChange, sent, onAnswer, error, drafting, draw } = props;
  const { options, multiple } = question;
  const typed = draft.typed.trim();
  const count = draft.picked.length + (multiple && typed ? 1 : 0);
  const pricedPick = isPricedQuestion(question) ? draft.picked[0] : undefined;
  const isGenerating = isPricedQuestion(question) && (pricedPick !== undefined || !typed);
  const isInert = sent !== undefined || drafting;

  const press = (label: string): void => {
    if (multiple || optionPrice(question, label) > 0n) onChange({ kind: "press", label });
    else onAnswer({ kind: "option", label });
  };
  const submit = (): void => {
    if (multiple ? count > 0 : !isGenerating && typed) onAnswer({ kind: "words" });
  };

  const list = options.length > 0 && (
    <OptionList
      workspaceId={workspaceId}
      question={question}
      picked={draft.picked}
      chosen={sent?.kind === "option" ? sent : undefined}
      onPress={press}
      onOpenFile={props.onOpenFile}
      disabled={isInert}
      drafting={drafting}
      draw={draw}
    />
  );
  return (
    <div className="px-2">
      {draw === "live" ? <GrowOnResize appear>{list}</GrowOnResize> : list}
      {props.tail && (
        <div className="work-ask-foot">
          <Entering enters={props.tailEnters}>
            <AnswerField
              workspaceId={workspaceId}
              question={question}
              answer={draft.typed}
              onAnswerChange={(text) => onChange({ kind: "type", text })}
              onFocus={() => onChange({ kind: "enter" })}
              onSubmit={submit}
              readOnly={isInert}
              failure={error ? <ErrorNotice variant="banner" error={error} className="w-full" /> : undefined}
              mark={multiple ? <CheckMark checked={typed !== ""} /> : <WriteMark />}
            >
              <Tooltip label="The agent goes on without an answer">
                <Button
                  variant="soft"
                  size="sm"
                  aria-label="Skip this question"
                  pending={sent?.kind === "skip" && sent.isArriving}
                  disabled={isInert}
                  onClick={() => onAnswer({ kind: "skip" })}
                >
                  Skip
                </Button>
              </Tooltip>
              {isGenerating ? (
                <GenerateButton
                  label={pricedPick ?? ""}
                  price={pricedPick === undefined ? 0n : optionPrice(question, pricedPick)}
                  pending={sent?.kind === "option" && sent.isArriving && sent.label === pricedPick}
                  disabled={isInert}
                  onClick={() => pricedPick !== undefined && onAnswer({ kind: "option", label: pricedPick })}
                />
              ) : (
                (multiple || typed || options.length === 0) && (
                  <Button
                    type="submit"
                    size="sm"
                    pending={sent?.kind === "words" && sent.isArriving}
                    disabled={isInert || count + typed.length === 0}
                  >
                    {multiple ? picksText(count) : "Send"}
                  </Button>
                )
              )}
            </AnswerField>
          </Entering>
        </div>
      )}
    </div>
  );
}

interface EnteringProps {
  readonly enters: boolean;
  readonly children: ReactNode;
}

function Entering({ enters, children }: EnteringProps) {
  return enters ? <GrowOnResize appear>{children}</GrowOnResize> : children;
}

function WriteMark() {
  return <WriteIcon aria-hidden size={16} className="mx-0.5 mt-0.5 text-fg-tertiary" />;
}

function picksText(count: number): string {
  return count === 0 ? "Send picks" : `Send ${countOf(count, "pick")}`;
}

interface GenerateButtonProps {
  readonly label: string;
  /** In micro-dollars. */
  readonly price: bigint;
  readonly pending: boolean;
  readonly disabled: boolean;
  readonly onClick: () => void;
}

/** The one press that spends credits. */
function GenerateButton({ label, price, pending, disabled, onClick }: GenerateButtonProps) {
  const isPriced = price > 0n;
  const credits = optionPriceText(price);
  return (
    <Button
      size="sm"
      aria-label={isPriced ? `Generate ${label} for ${credits}` : undefined}
      pending={pending}
      disabled={disabled || !isPriced}
      onClick={onClick}
    >
      Generate
      {isPriced && <ButtonCount>{credits}</ButtonCount>}
    </Button>
  );
}
