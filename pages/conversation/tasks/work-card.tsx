/*
 * Draws one run of work as a card: a button with its title and state, a fold with its steps and
 * program text, and below that the files it has shown and the failures, which stay in view while
 * the fold is closed. The card gathers the run's files from the thread and works out one state
 * from the run and whether its turn is live. It hands both down, so that the button, the steps and
 * the failure lines agree with each other. The folding is local to the card and starts closed.
 */
import { type ReactNode, use, useId, useMemo, useRef, useState } from "react";
import {
  type PresentedFile,
  type Work,
  WorkState,
  type WorkStep,
  WorkStepKind,
  WorkStepState,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useOverflow } from "~/pages/agent-work/asks/use-overflow.ts";
import { TaskOutputs } from "~/pages/agent-work/outcomes/task-outputs.tsx";
import { mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { knownRepository, RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { useThreadView } from "~/pages/threads/thread.ts";
import { RollingLabel } from "~/pages/threads/words/rolling-label.tsx";
import {
  effectiveWorkState,
  endedWorkStates,
  formatNanousd,
  provenanceText,
  stepCostText,
  stepModelText,
  workStateTone,
  workWords,
} from "~/pages/threads/words/work-words.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { ChevronRightIcon, CloseIcon } from "~/pages/ui/icons.tsx";
import { MetaFacts } from "~/pages/ui/meta-facts.tsx";
import { StepList, StepRow } from "~/pages/ui/rows.tsx";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { StateGlyph, type TaskState } from "~/pages/ui/state-glyph.tsx";

interface WorkCardProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly work: Work;
  /** It belongs to the turn that goes on. */
  readonly live: boolean;
  /** The turn waits for something else. */
  readonly held: boolean;
  /** What stands for the pictures, clips and sounds among its files; nothing where they stand for themselves. */
  readonly cards?: ReactNode;
}

/** A run of paid models: how it stands, what it cost, its steps and what it made. */
export function WorkCard(props: WorkCardProps) {
  const { workspaceId, taskId, work, live, held, cards } = props;
  const { onOpen, onOpenResult } = use(MessageFilesContext);
  const [isOpen, setOpen] = useState(false);
  const content = useId();
  // May be empty while the run has shown nothing. The block of files is then left out altogether,
  // since it reads the first file's repository and takes the latest of the save times, which has
  // no sensible value for an empty list.
  const outputs = useWorkFiles(workspaceId, taskId, work.id);
  // Everything below goes by this state, which also depends on `live`. Pass it on to new parts
  // instead of reading a state from `work` again, or they may disagree with the button.
  const state = effectiveWorkState(work, live);
  const words = workWords(work, state, outputs);
  const isAtWork = state === WorkState.PREPARING || state === WorkState.RUNNING;
  const isAnimated = isAtWork && !held;
  // A held turn stops the motion but not the run: RUNNING with `held` set gives "queued" and still
  // words, while RUNNING without it takes its tone from the state and its words roll. States other
  // than PREPARING and RUNNING ignore `held`.
  const tone = isAtWork && !isAnimated ? "queued" : workStateTone(state);
  const isFailed = tone === "failed";
  // Keyed by the normalized path, so look-ups have to normalize too. It holds all files, even when
  // `cards` stands for the media and those are filtered out of the list beside it.
  const stored = new Map(outputs.map((file) => [normalizeWorkspacePath(file.path), file]));
  return (
    <div className="grid grid-cols-1">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={content}
        onClick={() => setOpen(!isOpen)}
        className={cn(
          "flex max-w-full min-w-0 items-center gap-2 justify-self-start text-start text-sm",
          isFailed ? "text-danger-fg" : "text-fg-secondary transition-colors over:text-fg",
        )}
      >
        <span aria-hidden className="grid size-4 shrink-0 place-items-center">
          {isFailed ? <CloseIcon size={14} /> : <StateGlyph state={tone} label={false} />}
        </span>
        <span className="flex min-w-0 gap-1">
          {work.title && (
            <>
              <span className="truncate">{work.title}</span>·
            </>
          )}
          {isAnimated ? <RollingLabel text={words} live /> : <span className="truncate">{words}</span>}
        </span>
        <ChevronRightIcon size={14} className={cn("shrink-0 transition-[rotate]", isOpen && "rotate-90")} />
      </button>
      <Fold shown={isOpen}>
        <div id={content} className="ms-4 grid gap-2 pt-2">
          {work.computer && <p className="ps-2 text-meta">On {work.computer}</p>}
          <WorkSteps work={work} state={state} outputs={outputs} />
          {work.program && <WorkProgram text={work.program} truncated={work.programTruncated} />}
        </div>
      </Fold>
      {outputs.length > 0 && (
        <RepositoryScope repository={knownRepository(outputs[0]!.repositoryId)}>
          <div className="ms-6 mt-3 grid grid-cols-1 gap-2">
            {cards}
            <TaskOutputs
              workspaceId={workspaceId}
              taskId={taskId}
              outputs={cards ? outputs.filter(({ path }) => !mediaPathPattern.test(path)) : outputs}
              stored={stored}
              endedAt={Math.max(...outputs.map(({ savedAt }) => timestampMs(savedAt)))}
              onOpenResult={onOpenResult}
              onOpenFile={onOpen}
            />
            {endedWorkStates.has(state) && <FileFacts files={outputs} />}
          </div>
        </RepositoryScope>
      )}
      <WorkFailures work={work} state={state} />
    </div>
  );
}

/** The files that a run has shown so far, each once. */
function useWorkFiles(workspaceId: string, taskId: string, workId: string): readonly PresentedFile[] {
  // The order matters: files of the session's turn come before the others, and the first one with
  // a given path is kept below.
  const shown = useThreadView(workspaceId, taskId, ({ session, presented }) => [
    ...(session?.turn?.presented ?? []),
    ...presented,
  ]);
  return useMemo(() => {
    const files = new Map<string, PresentedFile>();
    // Files of other runs are skipped, and a repeated path is dropped by its exact spelling. Paths
    // a, b, a give two files, a and b, with the first a kept.
    for (const file of shown ?? [])
      if (file.workId === workId && !files.has(file.path)) files.set(file.path, file);
    return [...files.values()];
  }, [shown, workId]);
}

/**
 * `state` is the one that the card worked out, not a state read from `work`.
 */
interface WorkPartProps {
  readonly work: Work;
  readonly state: WorkState;
}

function WorkSteps({ work, state, outputs }: WorkPartProps & { readonly outputs: readonly PresentedFile[] }) {
  const { steps, files, stepCount } = work;
  const made = new Set(outputs.map(({ path }) => normalizeWorkspacePath(path)));
  // Joins two lists by path: the run's own files know their step, the shown ones prove that a file
  // is there. If a file of step s1 has been shown, s1 is in the set; one shown file is enough for
  // a step that has several.
  const done = new Set(
    files.flatMap(({ path, stepId }) => (made.has(normalizeWorkspacePath(path)) ? [stepId] : [])),
  );
  // The run may count more steps than it lists: 12 counted and 10 listed leave 2 for the last row.
  // Zero or less adds no row.
  const left = stepCount - steps.length;
  return (
    <StepList>
      {steps.map((step, index) => {
        // Without a standing the row shows its number, counted from 1, in place of a state.
        const standing = stepStanding(step, state, done.has(step.id));
        const isPick = standing === "needs";
        return (
          <StepRow
            key={step.id}
            state={standing ?? "queued"}
            n={standing ? undefined : index + 1}
            title={step.name}
            detail={isPick ? "Waiting for your pick" : stepModelText(step)}
            end={stepCostText(step)}
          />
        );
      })}
      {left > 0 && <li className="px-2 text-meta">{countOf(left, "more step")}</li>}
    </StepList>
  );
}

/** Nothing when only the step's number is known. */
function stepStanding(step: WorkStep, state: WorkState, hasFiles: boolean): TaskState | undefined {
  // The order of these checks decides. A finished run, a cached step or a shown file wins over a
  // step's own FAILED state.
  if (state === WorkState.DONE || step.state === WorkStepState.CACHED || hasFiles) return "done";
  if (step.state === WorkStepState.FAILED) return "failed";
  if (state === WorkState.CHOICE && step.kind === WorkStepKind.PICK) return "needs";
  // Reached by steps that are neither done, failed nor the awaited pick. While the run waits for a
  // choice or has ended, they get only a number; otherwise they are queued.
  return endedWorkStates.has(state) || state === WorkState.CHOICE ? undefined : "queued";
}

/**
 * Has to match the `line-clamp-30` class below, which is written out in full. It only picks the
 * button's words and doesn't cut the text.
 */
const mostLines = 30;

function WorkProgram({ text, truncated }: { readonly text: string; readonly truncated: boolean }) {
  const [isOpen, setOpen] = useState(false);
  // Kept apart from `isOpen`, so a program that was shown whole and then closed opens whole again.
  const [isWhole, setWhole] = useState(false);
  const box = useRef<HTMLPreElement>(null);
  // Asked for only while the text is open and clamped. The button below therefore also tests
  // `isWhole`, so that "Show less" stays whatever is reported then.
  const isCut = useOverflow(box, isOpen && !isWhole);
  const id = useId();
  // Counts line breaks, not wrapped lines. A program of 45 lines offers "Show all 45 lines"; one
  // of 5 very long lines can be cut as well, and then offers just "Show all".
  const lines = text.split("\n").length;
  return (
    <div className="grid justify-items-start gap-1 ps-2">
      <ShowMore open={isOpen} onOpenChange={setOpen} controls={id}>
        Program
      </ShowMore>
      {isOpen && (
        <>
          <pre
            ref={box}
            id={id}
            className={cn(
              "w-full overflow-hidden rounded-lg bg-fill px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap",
              !isWhole && "line-clamp-30",
              isCut && !isWhole && "mask-b-from-80%",
            )}
          >
            {text}
            {truncated && "\n…"}
          </pre>
          {(isCut || isWhole) && (
            <ShowMore open={isWhole} onOpenChange={setWhole} controls={id}>
              {isWhole ? "Show less" : lines > mostLines ? `Show all ${lines} lines` : "Show all"}
            </ShowMore>
          )}
        </>
      )}
    </div>
  );
}

/** Where the files came from and what each cost, when there is anything to tell. */
function FileFacts({ files }: { readonly files: readonly PresentedFile[] }) {
  // One file with a relation or a cost is enough to list all of them, including those with
  // neither. Costs are bigints, hence `0n`.
  if (!files.some(({ relation, costNanousd }) => relation || costNanousd > 0n)) return null;
  return (
    <ul className="grid grid-cols-1 gap-0.5">
      {files.map((file) => (
        <li key={file.path}>
          <MetaFacts
            facts={[
              shownNameOf(file.path),
              provenanceText(file),
              file.costNanousd > 0n && formatNanousd(file.costNanousd),
            ]}
          />
        </li>
      ))}
    </ul>
  );
}

/**
 * The run's own reason appears only when the run FAILED, but the files' reasons appear in any
 * ended state, as single files can fail in a run that didn't. A failure without text gives no
 * line, and a file without a title goes by its shown name.
 */
function WorkFailures({ work: { failure, files }, state }: WorkPartProps) {
  const lines = [
    ...(state === WorkState.FAILED && failure?.text ? [failure.text] : []),
    ...(endedWorkStates.has(state)
      ? files.flatMap(({ state: end, title, path, failure: reason }) =>
          end === WorkStepState.FAILED && reason?.text
            ? [`${title || shownNameOf(path)} couldn’t be made: ${reason.text}`]
            : [],
        )
      : []),
  ];
  return lines.map((line) => (
    <p key={line} className="ms-6 mt-2 text-sm wrap-anywhere text-danger-fg">
      {line}
    </p>
  ));
}
