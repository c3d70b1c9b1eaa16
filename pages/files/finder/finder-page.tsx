import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useState } from "react";
import { useActiveWorkspaceId } from "~/pages/base/active-ids.ts";
import type { Browse, BrowseView } from "~/pages/repositories/browse-view.ts";
import { rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { libraryId, mineId } from "~/pages/repositories/places.ts";
import { fileQueryKey } from "~/pages/repositories/queries.ts";
import { repoPathKey } from "~/pages/threads/tabs/home-search.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { noItem } from "./finder-state.ts";
import { FinderView } from "./finder-view.tsx";
import { type FinderStep, useFinderHistory } from "./use-finder-history.ts";
import { useFinderPlaces } from "./use-finder-places.ts";

export type BrowseState = Browse & { readonly view: BrowseView };

interface FinderPageProps {
  readonly browsed: BrowseState;
  readonly onBrowse: (change: (browsed: BrowseState) => BrowseState) => void;
  /** Keeps to the one place. */
  readonly scoped?: boolean;
  /** Shows the files alone, and adds to them from this element of another head. */
  readonly listOnly?: { readonly addTo: Element | null };
  /** Takes the key of a file's tab. */
  readonly onOpenFile: (key: string) => void;
}

/** The Finder where the person left it. */
export function FinderPage({ browsed, onBrowse, scoped = false, listOnly, onOpenFile }: FinderPageProps) {
  const workspaceId = useActiveWorkspaceId();
  const cache = useQueryClient();
  const { places, personal, spaces, botName, isKnown } = useFinderPlaces(workspaceId);

  const { project, folder = "/", file = "", view } = browsed;
  const navigate = useCallback(
    (step: FinderStep) => onBrowse((before) => ({ ...step, view: before.view })),
    [onBrowse],
  );
  const steps = useFinderHistory({ project, folder: browsed.folder }, navigate, scoped);
  const [treeItem, setTreeItem] = useState(noItem);
  const place = places.find(({ id }) => id === project);
  const isSpace = project !== undefined && project !== mineId && project !== libraryId;
  if (!isKnown || (!place && ((isSpace && spaces.pending) || (project === mineId && personal.pending))))
    return <output className="sr-only">Loading files</output>;
  if (project === mineId && !place)
    return (
      <ErrorNotice
        variant="page"
        error={personal.error}
        retry={personal.retry}
        retrying={personal.retrying}
      />
    );
  if (isSpace && !place && spaces.failed)
    return (
      <ErrorNotice variant="page" retry={spaces.retry}>
        This Space’s files couldn’t be loaded.
      </ErrorNotice>
    );
  if (project !== undefined && !place)
    return (
      <div className="grid min-h-75 place-content-center justify-items-center gap-4 p-6 text-center text-sm text-fg-secondary">
        <p className="max-w-96 text-balance">
          {project === libraryId
            ? "Nothing is in Shared yet. When Zumo saves files there, everyone in your organization can find them."
            : "This Space isn’t available. It may have been archived, or you may no longer be in it."}
        </p>
        <Button variant="secondary" size="sm" round onClick={() => navigate({})}>
          Return to Finder
        </Button>
      </div>
    );

  const keyOf = (path: string, repositoryId: string): string =>
    repoPathKey(path, repositoryId === personal.id ? undefined : repositoryId);
  const failure = personal.error
    ? { message: `${botName}’s files couldn’t be loaded.`, retry: personal.retry }
    : spaces.repositoriesFailed
      ? { message: "Spaces couldn’t be loaded.", retry: spaces.retry }
      : undefined;
  return (
    <FinderView
      key={`${workspaceId} ${project ?? ""}`}
      workspaceId={workspaceId}
      place={place}
      places={scoped ? [] : places}
      placesPending={personal.pending || spaces.pending}
      folder={folder}
      treeItem={treeItem}
      onTreeItem={setTreeItem}
      reveal={file}
      onRevealed={() => onBrowse((before) => ({ ...before, file: undefined }))}
      onNavigate={navigate}
      view={view}
      onView={(change) => onBrowse((before) => ({ ...before, view: { ...before.view, ...change } }))}
      steps={steps}
      listOnly={listOnly}
      onOpenTab={(entry, repositoryId) => {
        // A kit or a skill is a folder that opens in a tab. It is known here, so the tab needn't read it first.
        if (entry.directory && rawEntryOf(entry))
          cache.setQueryData(fileQueryKey({ workspaceId, repoId: repositoryId }, entry.path), entry);
        onOpenFile(keyOf(entry.path, repositoryId));
      }}
      failure={failure}
    />
  );
}
