/*
 * Lays out one result of a task, with a head on top, the viewer and its caption below, and details
 * at the side. The result comes from the parent, and the head, stepping, the facts and the grid
 * ask for another through onSelect. Whether the details or the grid are open is kept here. The
 * media hook supplies what is drawn, and its file is the one that is saved and dragged. The grid
 * lies over the viewer and doesn't replace it, so the viewer stays mounted.
 */
import { useQueryClient } from "@tanstack/react-query";
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from "react";
import { RenderedFromRow } from "~/pages/agent-pages/motion/rendered-from-row.tsx";
import { FileDetailsPanel } from "~/pages/files/details/file-details-panel.tsx";
import { fileDragSource } from "~/pages/repositories/drag/file-drag-source.ts";
import { usePrefetchOnIntent } from "~/pages/repositories/drag/use-prefetch-on-intent.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { useSaveFiles } from "~/pages/repositories/use-save-files.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { MediaViewer } from "~/pages/viewers/media/media-viewer.tsx";
import { SidePanel, sidePanelRowClass } from "~/pages/viewers/media/side-panel.tsx";
import { AllResultsGrid } from "./all-results-grid.tsx";
import { ResultFacts } from "./result-facts.tsx";
import { ResultHead } from "./result-head.tsx";
import { type ResultPlace, shownFileOf } from "./result-place.ts";
import { ResultPlaceholder } from "./result-placeholder.tsx";
import { resultLabel } from "./result-texts.ts";
import { saveResult } from "./save-result.ts";
import { tabsAround, type TaskResult } from "./task-results.ts";
import { usePreloadedPictures } from "./use-preloaded-pictures.ts";
import { useResultMedia } from "./use-result-media.ts";

interface TaskResultViewerProps {
  readonly place: ResultPlace;
  readonly results: readonly TaskResult[];
  readonly result: TaskResult;
  readonly onSelect: (result: TaskResult) => void;
  /** The turn that goes on; empty for none. */
  readonly workingTurn: string;
  /** The paths of files that it is still to make. */
  readonly planned: readonly string[];
  /** The copies of 3D models that phones show in a room. */
  readonly roomCopies: readonly string[];
  /** Lets the results cover the chat, or stand beside it again. */
  readonly onExpand?: (() => void) | undefined;
  readonly isExpanded: boolean;
  /**
   * Focus moves into the viewer only if this element still has it when the media arrive.
   */
  readonly opener: RefObject<HTMLElement | undefined>;
}

/** One result of a task as large as there is room, among all the others. */
export function TaskResultViewer(props: TaskResultViewerProps) {
  const { place, results, result, onSelect, workingTurn, planned, roomCopies, onExpand } = props;
  const panel = useRef<HTMLDivElement>(null);
  const [hasInfo, setInfo] = useState(false);
  // The two can differ, for instance while an earlier save is shown. Stepping, preloading and the
  // grid go by current; the media, the label and the note go by result.
  const { tabs, current } = tabsAround(results, result);
  // Keyed by the result, so choosing another closes the grid. With a single tab it doesn't open,
  // and it closes when the other tabs go.
  const grid = useGrid(panel, result.key, tabs.length > 1);
  // The viewer lives on beneath the grid, so the hook has to be told when it is covered.
  const shown = useResultMedia(place, result, { workingTurn, isInView: !grid.isOpen });
  const { file } = shown;
  const cache = useQueryClient();
  const saves = useSaveFiles();
  // Saves are labelled with the result's name in onSave below. Comparing it keeps the progress or
  // failure of one save from showing under a result of another name.
  const saving = saves.saving?.label === result.name ? saves.saving : undefined;
  // The result's own repository goes first, and the chat's stands in where it names none. Details,
  // dragging and prefetching all use this pair.
  const { repositoryId, path } = shownFileOf(place, result);
  const repository = { workspaceId: place.workspaceId, repoId: repositoryId };
  const { intent, changed } = usePrefetchOnIntent(repository, path, file?.contentId);
  const at = tabs.indexOf(current);
  // The next tab comes before the previous one in the list. At either end of the row one entry is
  // undefined, as tabs[-1] is for the first tab.
  usePreloadedPictures(place, [tabs[at + 1], tabs[at - 1]], shown.isLoaded);
  // While there is no media the placeholder is up, and the focus stays with the opener.
  useFocusFrom(props.opener, panel, shown.media !== undefined);
  const step = (by: 1 | -1): void => {
    // Stepping doesn't wrap around: past the first or last tab this is undefined and nothing is
    // selected.
    const next = tabs[at + by];
    if (next) onSelect(next);
  };

  const label = resultLabel(result);
  const note = result.note.trim();
  // A copy belongs to the model whose path is the same but for its ending, as x/chair.usdz does to
  // x/chair.glb. The case of the ending doesn't matter, but that of the rest does.
  const roomCopy = roomCopies.find((copy) => copy.replace(/\.usdz$/i, "") === path.replace(/\.glb$/i, ""));
  // Making this element mounts nothing yet; it is handed to the side panel, which gets a side only
  // while hasInfo is set.
  const details = (
    <FileDetailsPanel
      workspaceId={place.workspaceId}
      repositoryId={repositoryId}
      path={path}
      {...(file?.revisionId && { revisionId: file.revisionId })}
      extra={
        <>
          <ResultFacts
            results={results}
            result={result}
            isChanged={shown.isChanged}
            roomCopy={roomCopy}
            onSelect={onSelect}
          />
          <RenderedFromRow
            workspaceId={place.workspaceId}
            sessionId={place.sessionId}
            path={path}
            publishedAt={result.publishedAt}
          />
        </>
      }
    />
  );
  // The ref has to enclose the head as well as the viewer, because the focus hooks below search in
  // it for a selected tab and for the element with the application role.
  return (
    <div ref={panel} className="flex h-full min-h-0 flex-col">
      <ResultHead
        place={place}
        results={results}
        result={result}
        tabs={tabs}
        current={current}
        planned={planned}
        onSelect={onSelect}
        hasGrid={grid.isOpen}
        onGrid={grid.toggle}
        hasInfo={hasInfo}
        onInfo={setInfo}
        file={file}
        roomCopy={roomCopy}
        isSaving={saving !== undefined && saving.state !== "failed"}
        onSave={() =>
          file && saves.save(result.name, (...run) => saveResult(cache, place, result, file, ...run))
        }
      />
      <div className={cn(sidePanelRowClass, "flex-1")}>
        <div className="relative min-w-0 flex-1">
          {/* It stays while all results lie over it, with everything that the person has chosen there. */}
          <div inert={grid.isOpen} className="flex size-full flex-col">
            <div {...intent} className="min-h-0 flex-1">
              <DrawnApart item={`${path} ${file?.revisionId}`} instead={<CannotShowNotice />}>
                <MediaViewer
                  label={label}
                  media={shown.media}
                  keys={panel}
                  onStep={tabs.length > 1 ? step : undefined}
                  onExpand={onExpand}
                  isExpanded={props.isExpanded}
                  isCovered={grid.isOpen}
                  drag={file && fileDragSource(repositoryId, [path], { thread: false, changed })}
                  placeholder={
                    <ResultPlaceholder
                      name={result.name}
                      kind={shown.kind}
                      text={shown.text}
                      aspect={shown.aspect}
                    />
                  }
                />
              </DrawnApart>
            </div>
            <ResultCaption
              note={note}
              isStandIn={shown.isStandIn}
              failure={saving?.error ? errorText(saving.error) : undefined}
            />
          </div>
          {grid.isOpen && (
            <div className="absolute inset-0 z-10 bg-panel">
              <AllResultsGrid
                place={place}
                results={tabs}
                current={current}
                panel={panel}
                onOpen={(next) => {
                  // Needed although a new key closes the grid too: picking the result that is
                  // already shown leaves the key as it is, and the grid would stay open.
                  grid.close();
                  onSelect(next);
                }}
                onClose={grid.close}
              />
            </div>
          )}
        </div>
        <SidePanel
          side={hasInfo ? "info" : undefined}
          label={() => "Details"}
          onClose={() => setInfo(false)}
          content={() => details}
        />
      </div>
    </div>
  );
}

interface ResultCaptionProps {
  readonly note: string;
  readonly isStandIn: boolean;
  /** Why the result couldn't be saved. */
  readonly failure: string | undefined;
}

function ResultCaption({ note, isStandIn, failure }: ResultCaptionProps) {
  // With nothing to say there is no footer at all, so its padding takes no height from the viewer.
  if (!note && !isStandIn && !failure) return null;
  return (
    <footer className="grid shrink-0 gap-1 px-4 pt-1 pb-3 text-center text-sm text-fg-secondary">
      {note && <p className="wrap-anywhere">{note}</p>}
      {isStandIn && <output>Full quality is still uploading</output>}
      {failure && (
        <p role="alert" className="text-danger-fg">
          {failure}
        </p>
      )}
    </footer>
  );
}

/** Whoever opens a result goes on in it, unless they have moved on. */
function useFocusFrom(
  opener: RefObject<HTMLElement | undefined>,
  panel: RefObject<HTMLElement | null>,
  isReady: boolean,
): void {
  // Runs when the media arrive, and again if they go and come back. Someone who has moved to
  // another element by then keeps their focus, and without a match in the panel nothing changes.
  useEffect(() => {
    if (isReady && opener.current && document.activeElement === opener.current)
      panel.current?.querySelector<HTMLElement>('[role="application"]')?.focus({ preventScroll: true });
  }, [opener, panel, isReady]);
}

/** All results at once, opened from one of them; going to another leaves the grid. */
function useGrid(panel: RefObject<HTMLElement | null>, key: string, hasOthers: boolean) {
  // Holds the key of the result from which the grid was opened, and not a mere flag, so that a
  // change of result can be noticed. Undefined means closed.
  const [openedFrom, setOpenedFrom] = useState<string>();
  // Set while rendering, so React renders again before it goes on to the children. Without this,
  // opening at a, going to b and coming back to a would show the grid again, since the stored key
  // would match once more.
  if (openedFrom !== undefined && openedFrom !== key) setOpenedFrom(undefined);
  const isOpen = hasOthers && openedFrom === key;
  // Remembers isOpen as of the last commit. On mount both are equal, so no focus is moved then.
  const wasOpen = useRef(isOpen);
  // A layout effect runs once the tiles are out of the document and before the browser paints.
  // Removing the focused element leaves the focus on the body, which is what the check looks for;
  // focus that is elsewhere stays put.
  useLayoutEffect(() => {
    // The tile that had the focus is gone with the grid.
    if (wasOpen.current && !isOpen && document.activeElement === document.body)
      panel.current
        ?.querySelector<HTMLElement>('[role="tab"][aria-selected="true"]')
        ?.focus({ preventScroll: true });
    // Comes last, as the check above needs the value from before.
    wasOpen.current = isOpen;
  }, [panel, isOpen]);
  return {
    isOpen,
    toggle: () => setOpenedFrom(isOpen ? undefined : key),
    close: () => setOpenedFrom(undefined),
  };
}
