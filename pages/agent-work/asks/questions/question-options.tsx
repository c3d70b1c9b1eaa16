import type { ReactNode } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { Button, ButtonCount } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { GrowOnResize } from "~/pages/ui/grow.tsx";
import { WriteIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { DrawMode } from "../sketches/sketch-view.tsx";
import { AnswerField } from "./answer-field.tsx";
import { optionPriceText } from "./option-cost.tsx";
import { CheckMark, isPricedQuestion, type OpenFile, OptionList } from "./option-list.tsx";

interface QuestionOptionsProps {
  readonly workspaceId: string;
  readonly question: Question;
  /** The labels of those that are picked and not sent. */
  readonly picked: readonly string[];
  readonly onPick?: (labels: readonly string[]) => void;
  /** Answers with one option at once. */
  readonly onChoose: (label: string) => void;
  readonly onOpenFile?: OpenFile | undefined;
  /** An answer is on its way. */
  readonly busy?: boolean;
  /** The label of the option that the person chose. */
  readonly choosing?: string | undefined;
  /** What was typed or picked together is on its way. */
  readonly sending?: boolean;
  readonly answer?: string;
  readonly onAnswerChange?: (answer: string) => void;
  readonly onSend?: () => void;
  readonly skip?: { readonly onSkip: () => void; readonly pending: boolean } | undefined;
  /** Why the last answer didn't go through. */
  readonly error?: unknown;
  readonly drafting?: boolean;
  readonly draw?: DrawMode;
  /** The field for other answers, and the buttons. */
  readonly tail?: boolean;
  readonly tailEnters?: boolean;
}

const ignore = () => undefined;

/** The ways to answer a question: its options, and the person's own words. */
export function QuestionOptions({
  workspaceId,
  question,
  picked,
  onPick = ignore,
  onChoose,
  onOpenFile,
  busy = false,
  choosing,
  sending = false,
  answer = "",
  onAnswerChange = ignore,
  onSend = ignore,
  skip,
  error,
  drafting = false,
  draw = "none",
  tail = true,
  tailEnters = false,
}: QuestionOptionsProps) {
  const { options, optionPrices, multiple } = question;
  const typed = answer.trim();
  const count = picked.length + (multiple && typed ? 1 : 0);
  const pricedPick = isPricedQuestion(question) ? picked[0] : undefined;
  const isGenerating = isPricedQuestion(question) && (pricedPick !== undefined || !typed);
  const priceOf = (label: string): bigint => optionPrices[options.indexOf(label)] ?? 0n;
  const isInert = busy || drafting;

  const press = (label: string): void => {
    if (multiple) onPick(options.filter((one) => picked.includes(one) !== (one === label)));
    else if (priceOf(label) > 0n) onPick([label]);
    else onChoose(label);
  };
  const submit = (): void => {
    if (multiple ? count > 0 : !isGenerating && typed) onSend();
  };
  const clearPricedPick = (): void => {
    if (pricedPick !== undefined) onPick([]);
  };

  const list = options.length > 0 && (
    <OptionList
      workspaceId={workspaceId}
      question={question}
      picked={picked}
      choosing={choosing}
      sending={busy}
      onPress={(label) => !drafting && press(label)}
      onOpenFile={onOpenFile}
      disabled={busy}
      drafting={drafting}
      draw={draw}
    />
  );
  return (
    <div className="px-2">
      {draw === "live" ? <GrowOnResize appear>{list}</GrowOnResize> : list}
      {tail && (
        <Entering enters={tailEnters}>
          <AnswerField
            workspaceId={workspaceId}
            question={question}
            answer={answer}
            onAnswerChange={(text) => {
              clearPricedPick();
              onAnswerChange(text);
            }}
            onFocus={() => typed && clearPricedPick()}
            onSubmit={submit}
            readOnly={isInert}
            failure={error ? <ErrorNotice variant="banner" error={error} className="w-full" /> : undefined}
            mark={multiple ? <CheckMark checked={typed !== ""} /> : <WriteMark />}
          >
            {skip && (
              <Tooltip label="The agent goes on without an answer">
                <Button
                  variant="soft"
                  size="sm"
                  aria-label="Skip this question"
                  pending={skip.pending}
                  disabled={isInert}
                  onClick={skip.onSkip}
                >
                  Skip
                </Button>
              </Tooltip>
            )}
            {isGenerating ? (
              <GenerateButton
                label={pricedPick ?? ""}
                price={pricedPick === undefined ? 0n : priceOf(pricedPick)}
                pending={busy && choosing !== undefined && choosing === pricedPick}
                disabled={isInert}
                onClick={() => pricedPick !== undefined && onChoose(pricedPick)}
              />
            ) : (
              (multiple || typed || options.length === 0) && (
                <Button
                  type="submit"
                  size="sm"
                  pending={sending}
                  disabled={isInert || count + typed.length === 0}
                >
                  {multiple ? picksText(count) : "Send"}
                </Button>
              )
            )}
          </AnswerField>
        </Entering>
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
