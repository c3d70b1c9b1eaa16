/*
 * Lists the saved versions of one file, page by page, and lets a person open an older one or
 * restore it. Opening and restoring are separate mutations that both identify a version by
 * revision and node, since the file may have been another node then. A restore is first confirmed
 * inside the version's card. After it succeeds, the question closes, the files keeper is told of
 * the change and the history is loaded again. Errors of loading, opening and restoring share one
 * notice.
 */
import { useInfiniteQuery, useMutation, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { listNodeHistory } from "~/pages/repositories/history.ts";
import { openReadAtRevision } from "~/pages/repositories/open-read.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { restoreRevision } from "~/pages/repositories/restore-revision.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { mayBeDone } from "~/pages/repositories/unanswered.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ResetIcon } from "~/pages/ui/icons.tsx";
import { MoreButton } from "~/pages/ui/more-button.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { revisionMeta } from "./revision-texts.ts";
import { VersionCard } from "./version-card.tsx";

interface FileVersionListProps {
  readonly source: RepositorySource;
  readonly path: string;
  /**
   * Hides the restore button when false. Opening an older version stays possible.
   */
  readonly canRestore: boolean;
}

interface ChosenVersion {
  readonly revisionId: string;
  /** What the file was then; it may have had another name. */
  readonly nodeId: string;
}

/** Every saved version of a file, to be looked at and brought back. */
export function FileVersionList({ source, path, canRestore }: FileVersionListProps) {
  const { repository, branchId } = source;
  // Told after a restore that files have changed, apart from the history query, which is refetched
  // separately.
  const keeper = filesKeeper(useQueryClient(), repository);
  const history = useInfiniteQuery({
    queryKey: queryKeys.projectFileHistory(repository.repoId, branchId, path),
    queryFn: ({ pageParam, signal }) => listNodeHistory(source, path, pageParam, signal),
    initialPageParam: "",
    // An empty token means the last page. It has to become undefined, because that is how the
    // query library learns that no page follows.
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    retry: false,
  });
  // One value for the whole list, so at most one question is open. The key outlives the question:
  // it marks the card whose restore button should take the focus when it returns.
  const [asked, setAsked] = useState({ key: "", isOpen: false });
  // Keeps the key and clears just the flag. Dropping the key too would lose track of where the
  // focus belongs.
  const closeQuestion = () => setAsked(({ key }) => ({ key, isOpen: false }));
  const list = useRef<HTMLUListElement>(null);
  const tellLate = useLateFailure(list);
  const look = useMutation({
    // The address is fetched inside the function handed over, so a failure to get it can reach
    // this mutation's error handling through that call.
    mutationFn: ({ revisionId, nodeId }: ChosenVersion) =>
      openExternalUrl(async () => (await openReadAtRevision(repository, revisionId, nodeId)).downloadUrl),
    onError: (error) => tellLate(`${shownNameOf(path)} wasn’t opened`, error),
  });
  const restore = useMutation({
    mutationFn: ({ revisionId, nodeId }: ChosenVersion) => restoreRevision(source, revisionId, path, nodeId),
    // The library waits for this function before the mutation stops pending, so the restore
    // buttons stay disabled until the list is fresh. A refetch that fails doesn't turn the
    // finished restore into a failure, as it doesn't throw by default.
    onSuccess: async () => {
      closeQuestion();
      keeper.changed();
      await history.refetch();
    },
    // A failure may leave it open whether the server did the work, so the text doesn't claim that
    // nothing was restored in that case. The question stays open after an error, as only success
    // or Cancel closes it.
    onError(error) {
      const name = shownNameOf(path);
      tellLate(
        mayBeDone(error) ? `It isn’t known yet whether ${name} was restored` : `${name} wasn’t restored`,
        error,
      );
    },
  });
  // Node ids come in a list parallel to the revisions of the same page, so they must be paired by
  // index before the pages are flattened.
  const versions = history.data?.pages.flatMap(({ revisions, revisionNodeIds }) =>
    revisions.map((revision, index) => ({ revision, nodeId: revisionNodeIds[index] ?? "" })),
  );
  // A file that was never saved here has no versions yet.
  const error = (isNotFound(history.error) ? undefined : history.error) ?? look.error ?? restore.error;
  return (
    <section
      aria-label="Version history"
      className="grid grid-cols-[minmax(0,1fr)] gap-3 border-t border-line-subtle pt-4"
    >
      <h3 className="text-group-label">Version history</h3>
      {history.isPending && <output className="text-meta">Loading versions…</output>}
      {!history.isPending && !error && !versions?.length && <p className="text-meta">No earlier versions</p>}
      {error && <ErrorNotice>{errorText(error)}</ErrorNotice>}
      <ul ref={list} className="grid grid-cols-[minmax(0,1fr)] gap-2">
        {versions?.map(({ revision, nodeId }, index) => {
          const { revisionId } = revision;
          // Joins both ids, so two entries of one revision with different nodes remain distinct as
          // list keys and as the asked version.
          const key = `${revisionId} ${nodeId}`;
          const version = { revisionId, nodeId };
          // True also after the question was closed, unlike the next flag. With both, the card
          // knows whether to show the question or to give its button the focus back.
          const wasAsked = asked.key === key;
          const isAsked = wasAsked && asked.isOpen;
          return (
            <VersionCard
              key={key}
              name={revision.message || "Saved work"}
              current={index === 0}
              meta={revisionMeta(revision)}
              actions={
                index > 0 && (
                  <>
                    <Button
                      variant="secondary"
                      size="xs"
                      pending={look.isPending && look.variables.revisionId === revisionId}
                      disabled={look.isPending}
                      onClick={() => look.mutate(version)}
                    >
                      Open
                    </Button>
                    {canRestore && !isAsked && (
                      <IconButton
                        // While its question shows, this button is gone. When it is back, it takes the focus again.
                        ref={wasAsked ? takeFreeFocus : undefined}
                        label="Restore this version"
                        size="xs"
                        disabled={restore.isPending}
                        onClick={() => {
                          // Clears the error of an earlier attempt, which would otherwise stay in
                          // the notice above while a new question is open.
                          restore.reset();
                          setAsked({ key, isOpen: true });
                        }}
                      >
                        <ResetIcon />
                      </IconButton>
                    )}
                  </>
                )
              }
            >
              {isAsked && (
                <RestoreQuestion
                  pending={restore.isPending}
                  onRestore={() => restore.mutate(version)}
                  onCancel={closeQuestion}
                />
              )}
            </VersionCard>
          );
        })}
      </ul>
      {history.hasNextPage && (
        <MoreButton
          variant="secondary"
          size="sm"
          className="justify-self-start"
          pending={history.isFetchingNextPage}
          disabled={history.isFetching}
          onClick={() => void history.fetchNextPage()}
        >
          Load more
        </MoreButton>
      )}
    </section>
  );
}

interface RestoreQuestionProps {
  readonly pending: boolean;
  readonly onRestore: () => void;
  readonly onCancel: () => void;
}

/**
 * The confirming button takes the focus as the question appears, because the button that opened it
 * has just been removed. Cancel is disabled while the restore runs, since closing the question
 * wouldn't stop it.
 */
function RestoreQuestion({ pending, onRestore, onCancel }: RestoreQuestionProps) {
  return (
    <div className="grid gap-3">
      <p>Restore this version? The current one stays in history.</p>
      <div className="flex gap-2">
        <Button ref={takeFreeFocus} size="xs" pending={pending} onClick={onRestore}>
          Restore
        </Button>
        <Button variant="secondary" size="xs" disabled={pending} onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
