import type { PublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { AllResultsIcon, DownloadIcon, InfoIcon, MoreIcon } from "~/pages/ui/icons.tsx";
import { PanelHeader } from "~/pages/ui/media/panel-bar.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { VersionPicker } from "~/pages/ui/versions.tsx";
import { AddToChatButton } from "~/pages/viewers/add-to-chat-button.tsx";
import { opensInRoom, TaskOutputArLink } from "~/pages/viewers/model3d/ar-link.tsx";
import { type ResultPlace, shownFileOf } from "./result-place.ts";
import { ResultTabs } from "./result-tabs.tsx";
import { saveName, shortNote } from "./result-texts.ts";
import { ResultThumb } from "./result-thumb.tsx";
import { earlierSaves, type TaskResult } from "./task-results.ts";

interface ResultHeadProps {
  readonly place: ResultPlace;
  readonly results: readonly TaskResult[];
  readonly result: TaskResult;
  readonly tabs: readonly TaskResult[];
  /** The tab that stands for the result. */
  readonly current: TaskResult;
  readonly planned: readonly string[];
  readonly onSelect: (result: TaskResult) => void;
  readonly hasGrid: boolean;
  readonly onGrid: () => void;
  readonly hasInfo: boolean;
  readonly onInfo: (hasInfo: boolean) => void;
  /** Absent while there is nothing to take along. */
  readonly file: PublishedFile | undefined;
  /** The copy of a 3D model that shows it in a room. */
  readonly roomCopy: string | undefined;
  readonly isSaving: boolean;
  readonly onSave: () => void;
}

/** The way from result to result, and what can be done with the one that is shown. */
export function ResultHead(props: ResultHeadProps) {
  const { place, results, result, tabs, hasGrid, hasInfo, file, onSelect } = props;
  const { repositoryId, path } = shownFileOf(place, result);
  const saves = earlierSaves(results, result);
  return (
    <PanelHeader className="@container">
      {tabs.length > 1 && (
        <IconButton
          label={hasGrid ? "Back to the result" : "All results"}
          aria-pressed={hasGrid}
          onClick={props.onGrid}
        >
          <AllResultsIcon />
        </IconButton>
      )}
      <ResultTabs
        place={place}
        tabs={tabs}
        current={props.current}
        planned={props.planned}
        onSelect={onSelect}
      />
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
        onClick={() => props.onInfo(!hasInfo)}
      >
        <InfoIcon />
      </IconButton>
      <AddToChatButton repositoryId={repositoryId} path={path} disabled={!file} />
      <IconButton
        label={`Download ${result.name}`}
        pending={props.isSaving}
        disabled={!file}
        onClick={props.onSave}
      >
        <DownloadIcon />
      </IconButton>
      {props.roomCopy && opensInRoom() && (
        <Menu>
          <MenuTrigger render={<IconButton label="More" />}>
            <MoreIcon />
          </MenuTrigger>
          <MenuContent align="end">
            <MenuItem
              render={
                <TaskOutputArLink
                  workspaceId={place.workspaceId}
                  published={{ ...shownFileOf(place, result), path: props.roomCopy, revisionId: "" }}
                />
              }
            />
          </MenuContent>
        </Menu>
      )}
    </PanelHeader>
  );
}
