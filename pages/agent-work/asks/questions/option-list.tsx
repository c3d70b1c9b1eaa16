import { type KeyboardEvent, useId, useRef, useState } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { AudioIcon, CheckIcon } from "~/pages/ui/icons.tsx";
import { type DrawMode, SketchView } from "../sketches/sketch-view.tsx";
import { isPricedQuestion } from "./answer-drafts.ts";
import { nextOption } from "./next-option.ts";
import { OptionCostChip } from "./option-cost.tsx";
import { OptionPicture } from "./option-picture.tsx";

export type OpenFile = (path: string, element: HTMLElement) => void;

interface OptionListProps {
  readonly workspaceId: string;
  readonly question: Question;
  /** The labels of those that are picked and not sent. */
  readonly picked: readonly string[];
  /** The one that was sent. */
  readonly chosen: { readonly label: string; readonly isArriving: boolean } | undefined;
  readonly onPress: (label: string) => void;
  readonly onOpenFile: OpenFile | undefined;
  /** An answer is on its way, or they are still being written. */
  readonly disabled: boolean;
  /** The agent is still writing them. */
  readonly drafting: boolean;
  readonly draw: DrawMode;
}

/** The answers that the agent offers. One of them is in the tab order; the arrow keys lead to the others. */
export function OptionList(props: OptionListProps) {
  const { question, drafting, draw } = props;
  const { options, optionSketches } = question;
  const group = useRef<HTMLDivElement>(null);
  const [stop, setStop] = useState(0);
  const isSketched = optionSketches.length > 0;
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- it has a role in either case
    <div
      ref={group}
      role={isPricedQuestion(question) ? "radiogroup" : "group"}
      aria-label={question.text}
      className={cn("grid", isSketched && "grid-cols-[repeat(auto-fill,minmax(200px,1fr))] gap-1")}
      onKeyDown={(event) => moveByKeys(event, group.current!, isSketched)}
    >
      {options.map((_, index) => (
        // Options never change their order, and two may read the same while they are written.
        // oxlint-disable-next-line react/no-array-index-key
        <div key={index} className={cn("flex min-w-0 items-stretch", draw !== "none" && "animate-enter")}>
          <OptionButton
            {...props}
            index={index}
            tabIndex={!drafting && index === Math.min(stop, options.length - 1) ? 0 : -1}
            onFocus={() => setStop(index)}
          />
          <OptionMedia {...props} index={index} />
        </div>
      ))}
    </div>
  );
}

interface OptionButtonProps extends OptionListProps {
  readonly index: number;
  readonly tabIndex: number;
  readonly onFocus: () => void;
}

function OptionButton({ question, picked, chosen, ...option }: OptionButtonProps) {
  const { index, tabIndex, onFocus, onPress, disabled, drafting, draw } = option;
  const { options, optionDetails, optionPrices, optionSketches, optionImages, multiple } = question;
  const label = options[index]!;
  const isChosen = chosen?.label === label;
  const isPicked = chosen ? isChosen : picked.includes(label);
  const isPriced = isPricedQuestion(question);
  const sketch = optionSketches[index];
  const detail = optionDetails[index];
  const hasPicture = Boolean(optionImages[index]);
  const words = useId();
  return (
    <button
      type="button"
      data-answer=""
      data-option={index + 1}
      // Not really disabled, or the focus would be lost while an answer is on its way.
      aria-disabled={disabled || undefined}
      tabIndex={tabIndex}
      aria-describedby={hasPicture && detail ? words : undefined}
      {...roleOf(multiple, isPriced, { isChosen, isPicked })}
      className={cn(
        "film min-w-0 flex-1 rounded-xl p-2 text-start text-sm transition-colors",
        "focus-visible:film-state-hover over:film-state-hover press:film-state-press",
        isPicked && !multiple && "film-state-selected",
        sketch === undefined ? "flex items-start gap-3" : "flex flex-col gap-2",
        hasPicture && "items-center",
      )}
      onFocus={onFocus}
      onClick={() => !disabled && onPress(label)}
    >
      {sketch !== undefined && (
        <span className="w-full rounded-lg bg-group">
          <SketchView svg={sketch} draw={draw} drawing={drafting && !sketch.includes("</svg>")} />
        </span>
      )}
      <span className="flex min-w-0 flex-1 items-start gap-3">
        {multiple ? <CheckMark checked={isPicked} /> : <NumberMark number={index + 1} chosen={isPicked} />}
        <span className="min-w-0 flex-1 wrap-anywhere">
          <span className="font-medium">{drawnText(label)}</span>
          {detail && (
            // Beside a picture it tells what there is to see, to those who can't.
            <span id={words} hidden={hasPicture} className="block text-fg-secondary [[hidden]]:hidden">
              {drawnText(detail)}
            </span>
          )}
        </span>
      </span>
      {isPriced && <OptionCostChip cost={optionPrices[index] ?? 0n} />}
      {isChosen && chosen.isArriving && <Spinner size="sm" className="mt-0.5" />}
    </button>
  );
}

interface OptionMediaProps extends OptionListProps {
  readonly index: number;
}

/** What there is to see or hear of an option, beside its button. */
function OptionMedia({ workspaceId, question, index, drafting, onOpenFile }: OptionMediaProps) {
  const label = question.options[index]!;
  const image = question.optionImages[index];
  const audio = question.optionAudio[index];
  return (
    <>
      {image && (
        <div className="w-36 shrink-0 p-2">
          <OptionPicture
            workspaceId={workspaceId}
            path={image}
            label={label}
            words={question.optionDetails[index] || label}
          />
        </div>
      )}
      {audio && (onOpenFile || drafting) && (
        <IconButton
          label={`Open ${label}`}
          side="top"
          disabled={drafting || !onOpenFile}
          onClick={({ currentTarget }) => onOpenFile?.(audio, currentTarget)}
        >
          <AudioIcon />
        </IconButton>
      )}
    </>
  );
}

function roleOf(
  multiple: boolean,
  isPriced: boolean,
  { isChosen, isPicked }: { readonly isChosen: boolean; readonly isPicked: boolean },
) {
  if (multiple) return { role: "checkbox", "aria-checked": isPicked };
  return isPriced ? { role: "radio", "aria-checked": isPicked } : { "aria-pressed": isChosen };
}

export function CheckMark({ checked }: { readonly checked: boolean }) {
  return (
    <span
      aria-hidden
      className={cn(
        "mt-0.5 grid size-4 shrink-0 place-items-center rounded-sm text-white transition-colors",
        checked ? "bg-accent" : "bg-field shadow-[inset_0_0_0_1px_var(--ui-line-strong)]",
      )}
    >
      {checked && <CheckIcon className="size-3" />}
    </span>
  );
}

function NumberMark({ number, chosen }: { readonly number: number; readonly chosen: boolean }) {
  return (
    <span
      aria-hidden
      className={cn(
        "grid size-5 shrink-0 place-items-center rounded-sm text-xs font-medium tabular-nums transition-colors",
        chosen ? "bg-accent text-white" : "bg-fill text-fg-secondary",
      )}
    >
      {number}
    </span>
  );
}

function moveByKeys(event: KeyboardEvent, group: HTMLElement, isGrid: boolean): void {
  const options = [...group.querySelectorAll<HTMLElement>("[data-option]")];
  const at = options.indexOf(document.activeElement as HTMLElement);
  if (at < 0 || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
  const columns = isGrid ? getComputedStyle(group).gridTemplateColumns.split(" ").length : 1;
  const next = nextOption(event.key, at, options.length, columns);
  if (next === undefined) return;
  event.preventDefault();
  options[next]?.focus();
}
