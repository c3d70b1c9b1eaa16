/*
 * Explains that a conflict choice would remove a version that has conflicts of its own, and offers
 * to settle those in the same step. It loads the linked conflicts and looks in each for the
 * alternative that stands for deletion. If every one has it, a button passes the original choice
 * on with those deletions attached. Otherwise a status text tells why that isn't offered.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect, useId, useRef } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import type { ConflictChoice } from "./conflict-choice.ts";
import { conflictKindTexts } from "./conflict-kinds.ts";
import { nodeTime } from "./revision-texts.ts";
import { conflictsQuery, type LinkedChoice } from "./use-conflict-choices.ts";

interface LinkedConflictsNoticeProps {
  readonly source: RepositorySource;
  readonly linked: LinkedChoice;
  /** Some choice is being made. */
  readonly pending: boolean;
  /** It is the one that this notice offers. */
  readonly removing: boolean;
  readonly onRemove: (choice: ConflictChoice) => void;
}

/** Tells that a choice removes a version with conflicts of its own, and offers to settle them with it. */
export function LinkedConflictsNotice(props: LinkedConflictsNoticeProps) {
  const { source, linked, pending, removing, onRemove } = props;
  const { choice, nodeIds } = linked;
  const group = useRef<HTMLDivElement>(null);
  const textId = useId();
  const { data: conflicts, error, isFetching } = useQuery(conflictsQuery(source, nodeIds));
  // Moves the focus here once, when the notice appears. The element needs its tabIndex of -1 to
  // accept focus from code while staying out of the tab order.
  useEffect(() => group.current?.focus(), []);

  // Finds the version being removed among the alternatives of the chosen conflict, to name it by
  // its saved time. Without a match the text falls back to "another version".
  const other = choice.conflict.alternatives.find(({ node }) => node && nodeIds.includes(node.nodeId))?.node;
  const version = other ? `the other version, saved ${nodeTime(other)}` : "another version";
  // An alternative without a node is the deletion. For a version followed by a deletion "keep" is
  // 1, and when there is none it is -1.
  const deletions = conflicts?.map((conflict) => ({
    conflict,
    keep: conflict.alternatives.findIndex(({ node }) => !node),
  }));
  // The length is checked separately because "every" is true for an empty list, which would offer
  // a removal with nothing to settle.
  const canRemove =
    deletions !== undefined && deletions.length > 0 && deletions.every(({ keep }) => keep >= 0);
  // Has text in three cases: still loading, nothing left to resolve, or a conflict that can't be
  // settled by deletion. It is false when the button is offered or when loading failed without
  // data, as the error notice speaks then.
  const status = conflicts
    ? conflicts.length === 0
      ? "Its conflicts were resolved meanwhile. Choose again."
      : !canRemove && "One of them is resolved only by keeping that version, so choose it above instead."
    : !error && "Loading its conflicts…";
  return (
    // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a fieldset groups fields, and there are none
    <div
      ref={group}
      role="group"
      aria-label="The other version"
      aria-describedby={textId}
      tabIndex={-1}
      className="grid gap-3 rounded-xl bg-warning-tint p-4 text-sm outline-none"
    >
      <p id={textId}>
        {choice.copy === undefined
          ? `${choice.label} removes ${version}, which has conflicts of its own.`
          : `Keep both copies ${version} to a new file and removes the original, which has conflicts of its own.`}{" "}
        They are resolved together or not at all.
      </p>
      {conflicts && conflicts.length > 0 && (
        <ul className="list-disc ps-5">
          {conflictKindTexts(conflicts).map((text) => (
            <li key={text}>{text}</li>
          ))}
        </ul>
      )}
      {status && <output>{status}</output>}
      {error && <ErrorNotice>{errorText(error)}</ErrorNotice>}
      {canRemove && (
        <Button
          variant="secondary"
          size="xs"
          className="justify-self-start"
          pending={removing}
          disabled={pending || isFetching}
          onClick={() => onRemove({ ...choice, also: deletions })}
        >
          Remove it too
        </Button>
      )}
    </div>
  );
}
