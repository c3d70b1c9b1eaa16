/*
 * Shows one result of a task with its tabs, earlier saves, details and download, or a grid of all
 * results in its place. The caller owns the choice of result: tabs, grid, saves and stepping
 * report through onSelect, and the new result comes back as a prop. From that prop follow the
 * tabs, the media and the file, and without a file, download and adding to the chat are disabled.
 * Only the info panel and the grid keep state here, and the grid's is tied to the result it was
 * opened from.
 */
import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { fileDragSource } from "~/pages/files/drag/file-drag-source.ts";
import { FileDetailsPanel } from "~/pages/files/details/file-details-panel.tsx";
import { PanelHeader } from "~/pages/files/media-pieces/panel-bar.tsx";
import { AddToChatButton } from "~/pages/files/workbench/add-to-chat-button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { DownloadIcon, GridIcon, InfoIcon } from "~/pages/ui/icons.tsx";
import { VersionPicker } from "~/pages/ui/versions.tsx";
import { MediaViewer } from "../media/media-viewer.tsx";
import { SidePanel } from "../media/side-panel.tsx";
import { ModelViewer } from "../model3d/model-viewer.tsx";
import { AllResultsGrid } from "./all-results-grid.tsx";
import { ResultFacts } from "./result-facts.tsx";
import { ResultPlaceholder } from "./result-placeholder.tsx";
import { type ResultPlace, shownFileOf } from "./result-place.ts";
import { ResultTabs } from "./result-tabs.tsx";
import { resultLabel, saveName, shortNote } from "./result-texts.ts";
import { ResultThumb } from "./result-thumb.tsx";
import { earlierSaves, tabsAround, type TaskResult } from "./task-results.ts";
import { usePreloadedPictures } from "./use-preloaded-pictures.ts";
import { useResultDownload } from "./use-result-download.ts";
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
}

/** One result of a task as large as there is room, among all the others. */
export function TaskResultViewer(props: TaskResultViewerProps) {
  const { place, results, result, onSelect, workingTurn, planned, roomCopies, onExpand } = props;
  const panel = useRef<HTMLDivElement>(null);
  const [hasInfo, setInfo] = useState(false);
  // The tab row, the grid and stepping go by current, whereas the version picker, the media and
  // the download go by result itself.
  const { tabs, current } = tabsAround(results, result);
  const grid = useGrid(panel, result.key, tabs.length > 1);
  const shown = useResultMedia(place, result, workingTurn);
  const { file } = shown;
  const download = useResultDownload(place, result, file);
  const { repositoryId, path } = shownFileOf(place, result);
  const at = tabs.indexOf(current);
  // The next neighbour is named before the previous one. At the first tab the latter is tabs[-1],
  // which is undefined in JavaScript and not the last tab.
  usePreloadedPictures(place, [tabs[at + 1], tabs[at - 1]], shown.isLoaded);
  useShortcuts("viewer", panel, { "viewer.expand": { when: () => !!onExpand, run: () => onExpand?.() } });
  // Stops at both ends instead of going round: from the last of three tabs, at + 1 is 3, no such
  // tab exists and nothing is selected.
  const step = (by: 1 | -1): void => {
    const next = tabs[at + by];
    if (next) onSelect(next);
  };

  const saves = earlierSaves(results, result);
  const label = resultLabel(result);
  // A note of nothing but spaces becomes empty, so it doesn't bring up the footer.
  const note = result.note.trim();
  // Pairs a model with its copy by the path without its ending: "a/chair.USDZ" belongs to
  // "a/chair.glb". Case is ignored in the ending alone. The path of another kind of file keeps its
  // ending, so "a/chair.png" doesn't match that copy.
  const roomCopy = roomCopies.find((copy) => copy.replace(/\.usdz$/i, "") === path.replace(/\.glb$/i, ""));
  const details = (
    <FileDetailsPanel
      workspaceId={place.workspaceId}
      repositoryId={repositoryId}
      path={path}
      {...(file?.revisionId && { revisionId: file.revisionId })}
      extra={
        <ResultFacts
          results={results}
          result={result}
          isChanged={shown.isChanged}
          roomCopy={roomCopy}
          onSelect={onSelect}
        />
      }
    />
  );
  // The grid comes before a model, and a model before other media. A model is taken to have its
  // file, hence file!. Its viewer is keyed by the content, so other content starts a new viewer,
  // while a mere change of label keeps the view as it is.
  return (
    <div ref={panel} className="flex h-full min-h-0 flex-col">
      <PanelHeader>
        {tabs.length > 1 && (
          <IconButton
            label={grid.isOpen ? "Back to the result" : "All results"}
            aria-pressed={grid.isOpen}
            onClick={grid.toggle}
          >
            <GridIcon />
          </IconButton>
        )}
        <ResultTabs place={place} tabs={tabs} current={current} planned={planned} onSelect={onSelect} />
        {saves.length > 1 && (
          <VersionPicker
            panel
            label="Earlier saves"
            current={result.key}
            versions={saves.map((save) => ({
              value: save.key,
              name: saveName(save),
              label: shortNote(save),
              thumb: <ResultThumb place={place} result={save} />,
            }))}
            onSelect={(key) => onSelect(saves.find((save) => save.key === key)!)}
            className="shrink-0"
          />
        )}
        <IconButton
          label={hasInfo ? "Hide info" : "Show info"}
          aria-pressed={hasInfo}
          onClick={() => setInfo(!hasInfo)}
        >
          <InfoIcon />
        </IconButton>
        <AddToChatButton repositoryId={repositoryId} path={path} disabled={!file} />
        <IconButton
          label={`Download ${result.name}`}
          pending={download.isPending}
          disabled={!file}
          onClick={download.run}
        >
          <DownloadIcon />
        </IconButton>
      </PanelHeader>
      <div className="relative flex min-h-0 flex-1">
        <div className="flex min-w-0 flex-1 flex-col">
          <div className="min-h-0 flex-1">
            {grid.isOpen ? (
              <AllResultsGrid
                place={place}
                results={tabs}
                current={current}
                panel={panel}
                onOpen={(next) => {
                  // Needed when the result that is already shown gets picked: its key stays the
                  // same, so the grid wouldn't close by itself.
                  grid.close();
                  onSelect(next);
                }}
                onClose={grid.close}
              />
            ) : shown.model ? (
              <ModelViewer key={file!.contentId} label={label} model={shown.model} />
            ) : (
              <MediaViewer
                label={label}
                media={shown.media}
                onStep={tabs.length > 1 ? step : undefined}
                drag={file && fileDragSource(repositoryId, [path], { thread: false })}
                placeholder={
                  <ResultPlaceholder
                    name={result.name}
                    kind={shown.kind}
                    text={shown.text}
                    aspect={shown.aspect}
                  />
                }
              />
            )}
          </div>
          {!grid.isOpen && (note || shown.isStandIn || download.failure) && (
            <footer className="grid shrink-0 gap-1 px-4 pt-1 pb-3 text-center text-sm text-fg-secondary">
              {note && <p className="wrap-anywhere">{note}</p>}
              {shown.isStandIn && <output>Full quality is still uploading</output>}
              {download.failure && (
                <p role="alert" className="text-danger-fg">
                  {download.failure}
                </p>
              )}
            </footer>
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

/** All results at once, opened from one of them; going to another leaves the grid. */
function useGrid(panel: RefObject<HTMLElement | null>, key: string, hasOthers: boolean) {
  // The key of the result that the grid was opened from, not a plain flag, so that any change of
  // result closes the grid, wherever the change came from.
  const [openedFrom, setOpenedFrom] = useState<string>();
  // React allows a component to set its own state while rendering and renders again at once; the
  // condition is false by then, so this ends. Without it, a grid opened from A would be closed at
  // B but open again on the way back to A.
  if (openedFrom !== undefined && openedFrom !== key) setOpenedFrom(undefined);
  // If just one tab is left, the grid closes but the key is kept, so it opens again should another
  // tab come while the same result is shown.
  const isOpen = hasOthers && openedFrom === key;
  // What the last commit showed, by which the effect tells a grid that has just closed from one
  // that wasn't open.
  const wasOpen = useRef(isOpen);
  // A layout effect runs when the grid has left the page but before the change is painted. Focus
  // moves to the selected tab only if it fell back to the body; focus that is elsewhere, as on the
  // grid button, stays there.
  useLayoutEffect(() => {
    // The tile that had the focus is gone with the grid.
    if (wasOpen.current && !isOpen && document.activeElement === document.body)
      panel.current
        ?.querySelector<HTMLElement>('[role="tab"][aria-selected="true"]')
        ?.focus({ preventScroll: true });
    // Has to follow the check, which needs the value from before.
    wasOpen.current = isOpen;
  }, [panel, isOpen]);
  return {
    isOpen,
    toggle: () => setOpenedFrom(isOpen ? undefined : key),
    close: () => setOpenedFrom(undefined),
  };
}
