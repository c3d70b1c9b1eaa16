/*
 * Shows the conflicts of one file with the versions in each, and lets a person who may edit settle
 * them. `useConflictChoices` supplies the conflicts, the mutation and the texts; the panel works
 * out which versions are blocked and passes the running choice down to each conflict's list. A
 * button there builds a `ConflictChoice` that goes straight to the mutation. When a choice is tied
 * to conflicts of another version, a notice below the lists offers to send it again with those
 * included.
 */
import type { Conflict } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { LinkedConflictError } from "~/pages/repositories/conflicts.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { type FileEntry, placeholderFileEntry, toFileEntry } from "~/pages/repositories/file-entry.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import { joinPath } from "~/pages/repositories/path-names.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { FilePreview } from "../pictures/file-preview.tsx";
import type { ConflictChoice } from "./conflict-choice.ts";
import { LinkedConflictsNotice } from "./linked-conflicts-notice.tsx";
import { nodeTime } from "./revision-texts.ts";
import { useConflictChoices } from "./use-conflict-choices.ts";

interface ConflictsPanelProps {
  readonly source: RepositorySource;
  readonly file: FileEntry;
  readonly nodeId: string;
  /**
   * When false, the versions are still listed, but `onChoose` stays undefined and with it no
   * choice button is drawn.
   */
  readonly canResolve: boolean;
  readonly onResolved: (message: string) => void;
}

/**
 * One version in a conflict. Without a `node` it stands for the file being deleted.
 */
type Alternative = Conflict["alternatives"][number];

/** The versions of a file that was changed in two places at once, for somebody to choose from. */
export function ConflictsPanel({ source, file, nodeId, canResolve, onResolved }: ConflictsPanelProps) {
  const choices = useConflictChoices({ source, file, nodeId, onResolved });
  const { conflicts, choose, summary, information, linked } = choices;
  const list = conflicts.data ?? [];
  // Needs both: a summary while conflicts remain must not hide them, and an empty list without a
  // summary gets the "already resolved" text further down.
  if (summary && list.length === 0) return <output className="text-sm">Resolved · {summary}</output>;

  // A deletion has no node, so its id is undefined and it counts as foreign too.
  const isForeign = ({ node }: Alternative): boolean => node?.nodeId !== nodeId;
  // While a file has several conflicts, one of them can't be settled with a version that would
  // remove the file from its place. For node `a` with one conflict between two versions of `a` and
  // another between `a` and a deletion, just the deletion is blocked. With a single conflict
  // nothing is. The objects themselves are collected, so the `includes` below works only with
  // alternatives from this same list.
  const blocked = list.length > 1 ? list.flatMap(({ alternatives }) => alternatives.filter(isForeign)) : [];
  // A failure to load goes before a failure to choose. A `LinkedConflictError` is left out, as it
  // is no plain failure: `linked` brings up the notice with a way to go on.
  const error = conflicts.error ?? (choose.error instanceof LinkedConflictError ? null : choose.error);
  return (
    <section aria-label="Conflicting versions" className="grid gap-3 rounded-xl bg-group p-4 text-sm">
      <div className="grid gap-1">
        <h3 className="text-row-title">Conflicting versions</h3>
        <p className="text-fg-secondary">
          This file was changed in two places at once, so Zumo kept every version. Choose what stays.
        </p>
      </div>
      {conflicts.isPending && <output className="text-meta">Loading versions…</output>}
      {conflicts.data?.length === 0 && <output>This conflict is already resolved.</output>}
      {list.map((conflict) => (
        <ConflictVersions
          key={conflict.conflictId}
          source={source}
          conflict={conflict}
          isBlocked={(alternative) => blocked.includes(alternative)}
          running={choose.isPending ? choose.variables : undefined}
          onChoose={canResolve ? choose.mutate : undefined}
        />
      ))}
      {choose.isPending ? (
        <output className="text-meta">Resolving… the versions stay until Zumo confirms.</output>
      ) : (
        information && <output className="text-meta">{information}</output>
      )}
      {canResolve && blocked.length > 0 && (
        <p className="text-meta">To {blockedSteps(blocked)}, resolve this file's other conflicts first.</p>
      )}
      {!canResolve && list.length > 0 && (
        <p className="text-meta">Only people who can edit these files can choose.</p>
      )}
      {error && <ErrorNotice>{errorText(error)}</ErrorNotice>}
      {linked && list.some(({ conflictId }) => conflictId === linked.choice.conflict.conflictId) && (
        <LinkedConflictsNotice
          key={`${linked.choice.conflict.conflictId} ${linked.choice.label} ${linked.choice.keep}`}
          source={source}
          linked={linked}
          pending={choose.isPending}
          removing={choose.isPending && choose.variables.also !== undefined}
          onRemove={choose.mutate}
        />
      )}
    </section>
  );
}

interface ConflictVersionsProps {
  readonly source: RepositorySource;
  readonly conflict: Conflict;
  readonly isBlocked: (alternative: Alternative) => boolean;
  /**
   * The choice being sent, undefined at other times. It goes to every conflict's list, so one
   * running choice disables all the choice buttons.
   */
  readonly running: ConflictChoice | undefined;
  /** Absent for people who can only look. */
  readonly onChoose: ((choice: ConflictChoice) => void) | undefined;
}

function ConflictVersions({ source, conflict, isBlocked, running, onChoose }: ConflictVersionsProps) {
  const { alternatives, projected } = conflict;
  const { workspaceId, repoId } = source.repository;
  // All three must match. The conflict's id is needed because each list gets the same running
  // choice, and the label because "Keep both" and "Keep this version" can name the same version:
  // with `projected` 0, both have `keep` 0.
  const isRunning = (label: string, keep: number): boolean =>
    running?.conflict.conflictId === conflict.conflictId && running.label === label && running.keep === keep;
  // `projected` may be negative when no version is shown; "Keep both" then keeps the first one in
  // place.
  const shown = Math.max(0, projected);
  // Exactly two, because the copy is found as `1 - shown`: keeping 0 copies 1, and the other way
  // round. Both need a selection, which rules out a deletion, as it has no node.
  const canKeepBoth = alternatives.length === 2 && alternatives.every(({ node }) => node?.selection);
  return (
    <ul className="grid gap-3">
      {alternatives.map((alternative, index) => {
        const { node } = alternative;
        // Compared with `projected` itself and not with `shown`, so that at -1 no version claims
        // to be shown now.
        const isShown = index === projected;
        const time = node && nodeTime(node);
        const size = node?.selection && formatSizeDecimal(node.selection.length);
        // The label is also part of the choice and picks the result text, so a version without a
        // node must be called "Delete file" here.
        const label = node ? "Keep this version" : "Delete file";
        return (
          // oxlint-disable-next-line react/no-array-index-key -- a conflict's versions keep their places
          <li key={index} className="flex gap-3">
            <FilePreview
              file={
                node
                  ? toFileEntry(workspaceId, joinPath("/", node.name), node)
                  : placeholderFileEntry(workspaceId, "/")
              }
              repositoryId={repoId}
              fit="cover"
              className="size-16"
            />
            <div className="grid min-w-0 flex-1 justify-items-start">
              <p className="text-row-title wrap-anywhere">{node ? shownName(node.name) : "Deleted"}</p>
              <p className="text-meta">
                {[isShown && "Shown now", time ? `Saved ${time}` : "Deleted", size]
                  .filter(Boolean)
                  .join(" · ")}
              </p>
              {onChoose && (
                <ChoiceButton
                  label={label}
                  className="mt-2"
                  name={`${label}: ${time ? `saved ${time}` : "deleted"}${isShown ? ", shown now" : ""}`}
                  blocked={isBlocked(alternative)}
                  pending={isRunning(label, index)}
                  disabled={running !== undefined}
                  onClick={() => onChoose({ conflict, keep: index, label })}
                />
              )}
            </div>
          </li>
        );
      })}
      {onChoose && canKeepBoth && (
        <li>
          <ChoiceButton
            label="Keep both"
            name="Keep both: the version shown now stays, the other is saved beside it as a copy"
            blocked={isBlocked(alternatives[shown]!)}
            pending={isRunning("Keep both", shown)}
            disabled={running !== undefined}
            onClick={() => onChoose({ conflict, keep: shown, copy: 1 - shown, label: "Keep both" })}
          />
        </li>
      )}
    </ul>
  );
}

interface ChoiceButtonProps {
  readonly label: string;
  /** Says in full what the label means here. */
  readonly name: string;
  /**
   * Unlike `disabled`, which just stops the button while a choice runs, this also explains why in
   * a tooltip.
   */
  readonly blocked: boolean;
  readonly pending: boolean;
  readonly disabled: boolean;
  readonly className?: string;
  readonly onClick: () => void;
}

function ChoiceButton({ label, name, blocked, pending, disabled, className, onClick }: ChoiceButtonProps) {
  const button = (
    <Button
      variant="secondary"
      size="xs"
      aria-label={name}
      className={className}
      focusableWhenDisabled
      pending={pending}
      disabled={disabled || blocked}
      onClick={onClick}
    >
      {label}
    </Button>
  );
  // The button stays focusable while disabled, so that the tooltip can be reached by keyboard as
  // well.
  return blocked ? <Tooltip label="Resolve this file's other conflicts first">{button}</Tooltip> : button;
}

/**
 * Puts what is blocked into words for "To …, resolve this file's other conflicts first." A
 * deletion alone gives "delete it"; with another node's version too, it reads "delete it or keep
 * another file in its place". An empty list would give an empty text, so the caller checks the
 * length first.
 */
function blockedSteps(blocked: readonly Alternative[]): string {
  return [
    blocked.some(({ node }) => !node) && "delete it",
    blocked.some(({ node }) => node) && "keep another file in its place",
  ]
    .filter(Boolean)
    .join(" or ");
}
