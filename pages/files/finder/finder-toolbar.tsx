import type { ReactNode } from "react";
import type { BrowseView } from "~/pages/repositories/browse-view.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import {
  AddIcon,
  BackIcon,
  ForwardIcon,
  HistoryIcon,
  MoreIcon,
  NewFolderIcon,
  RecentlyDeletedIcon,
  RefreshIcon,
  UploadIcon,
} from "~/pages/ui/icons.tsx";
import { PanelHeader } from "~/pages/ui/media/panel-bar.tsx";
import {
  Menu,
  MenuCheckboxItem,
  MenuContent,
  MenuGroup,
  MenuGroupLabel,
  MenuItem,
  MenuRadioGroup,
  MenuRadioItem,
  MenuSeparator,
  MenuTrigger,
} from "~/pages/ui/menu.tsx";
import { useFinder, useFinderNow } from "./finder-context.ts";

interface FinderToolbarProps {
  readonly steps: { readonly back?: (() => void) | undefined; readonly forward?: (() => void) | undefined };
  readonly search: ReactNode;
  /** Stands after the options. */
  readonly children?: ReactNode;
}

export function FinderToolbar({ steps, search, children }: FinderToolbarProps) {
  return (
    <PanelHeader>
      <IconButton label="Back" shortcut="library.back" disabled={!steps.back} onClick={() => steps.back?.()}>
        <BackIcon />
      </IconButton>
      <IconButton
        label="Forward"
        shortcut="library.forward"
        disabled={!steps.forward}
        onClick={() => steps.forward?.()}
      >
        <ForwardIcon />
      </IconButton>
      {search}
      <AddMenu />
      <FinderOptions />
      {children}
    </PanelHeader>
  );
}

export function AddMenu() {
  const canAdd = useFinder((finder) => finder.canAdd);
  const isUploading = useFinder(({ uploads }) => uploads.busy);
  const now = useFinderNow();
  if (isUploading)
    return (
      <Button variant="ghost" size="sm" onClick={() => now().uploads.cancel()}>
        <Spinner />
        Cancel upload
      </Button>
    );
  return (
    <Menu>
      <MenuTrigger render={<Button variant="ghost" size="sm" disabled={!canAdd} aria-label="Add files" />}>
        <AddIcon />
        Add
      </MenuTrigger>
      <MenuContent>
        <AddMenuItems />
      </MenuContent>
    </Menu>
  );
}

export function AddMenuItems() {
  const canAdd = useFinder((finder) => finder.canAdd);
  const now = useFinderNow();
  return (
    <>
      <MenuItem disabled={!canAdd} onClick={() => now().pickFiles()}>
        <UploadIcon />
        Upload files…
      </MenuItem>
      <MenuItem
        disabled={!canAdd}
        onClick={() => now().commands.ask({ type: "create", folder: now().state.folder })}
      >
        <NewFolderIcon />
        New folder
      </MenuItem>
    </>
  );
}

const layouts = [
  ["grid", "Grid"],
  ["list", "List"],
] as const;
const sorts = [
  ["name", "Name"],
  ["modified", "Last modified"],
  ["kind", "Kind"],
  ["size", "Size"],
] as const;
const kinds = [
  ["all", "Everything"],
  ["folders", "Folders"],
  ["images", "Images"],
  ["video", "Video"],
  ["documents", "Documents"],
] as const;

function FinderOptions() {
  const view = useFinder((finder) => finder.view);
  const isSearching = useFinder(({ query }) => query !== "");
  const isBusy = useFinder((finder) => finder.isBusy);
  const isFetching = useFinder(({ shown }) => shown.isFetching);
  const hasSource = useFinder(({ shown }) => shown.source !== undefined);
  const now = useFinderNow();
  const onView = (change: Partial<BrowseView>): void => now().onView(change);
  return (
    <Menu>
      <MenuTrigger render={<IconButton label="Finder options" />}>
        <MoreIcon />
      </MenuTrigger>
      <MenuContent>
        {!isSearching && (
          <>
            <Choices
              label="View"
              value={view.layout}
              choices={layouts}
              onChoose={(layout) => onView({ layout })}
            />
            <Choices
              label="Sort by"
              value={view.sort}
              choices={sorts}
              onChoose={(sort) => onView({ sort, reverse: false })}
            />
            <Choices label="Show" value={view.kind} choices={kinds} onChoose={(kind) => onView({ kind })} />
            <MenuCheckboxItem checked={view.hidden} onCheckedChange={(hidden) => onView({ hidden })}>
              Hidden files
            </MenuCheckboxItem>
            <MenuSeparator />
          </>
        )}
        {hasSource && (
          <>
            <MenuItem disabled={isBusy} onClick={() => now().lookAt({ type: "history" })}>
              <HistoryIcon />
              History
            </MenuItem>
            <MenuItem disabled={isBusy} onClick={() => now().lookAt({ type: "deleted" })}>
              <RecentlyDeletedIcon />
              Recently deleted
            </MenuItem>
          </>
        )}
        <MenuItem disabled={isBusy || isFetching} onClick={() => now().retry()}>
          <RefreshIcon />
          Refresh
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}

interface ChoicesProps<Value extends string> {
  readonly label: string;
  readonly value: Value;
  readonly choices: readonly (readonly [Value, string])[];
  readonly onChoose: (value: Value) => void;
}

function Choices<Value extends string>({ label, value, choices, onChoose }: ChoicesProps<Value>) {
  return (
    <MenuGroup>
      <MenuGroupLabel>{label}</MenuGroupLabel>
      <MenuRadioGroup value={value} onValueChange={onChoose}>
        {choices.map(([choice, text]) => (
          <MenuRadioItem key={choice} value={choice}>
            {text}
          </MenuRadioItem>
        ))}
      </MenuRadioGroup>
    </MenuGroup>
  );
}
