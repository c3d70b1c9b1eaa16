import type { ReactNode } from "react";
import type { BrowseView } from "~/pages/conversation/live/tabs/home-search.ts";
import { Button } from "~/pages/ui/button.tsx";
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
import { PanelHeader } from "~/pages/ui/media/panel-bar.tsx";

interface FinderToolbarProps {
  readonly steps: { readonly back?: (() => void) | undefined; readonly forward?: (() => void) | undefined };
  readonly view: BrowseView;
  readonly onView: (change: Partial<BrowseView>) => void;
  readonly canAdd: boolean;
  readonly uploading: boolean;
  readonly onUpload: () => void;
  readonly onCreate: () => void;
  /** Absent where nothing can be deleted: among the places. */
  readonly onDeleted?: (() => void) | undefined;
  readonly onHistory?: (() => void) | undefined;
  readonly canRefresh: boolean;
  readonly onRefresh: () => void;
  readonly search?: ReactNode;
  /** Stands after the options. */
  readonly children?: ReactNode;
}

export function FinderToolbar(props: FinderToolbarProps) {
  const { steps, canAdd, uploading, onUpload, onCreate } = props;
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
      {props.search ?? <span className="flex-1" />}
      <Menu>
        <MenuTrigger
          render={
            <Button
              variant="ghost"
              size="sm"
              pending={uploading}
              disabled={!canAdd}
              aria-label={uploading ? "Add files, uploading" : "Add files"}
            />
          }
        >
          <AddIcon />
          Add
        </MenuTrigger>
        <MenuContent>
          <AddMenuItems disabled={!canAdd} onUpload={onUpload} onCreate={onCreate} />
        </MenuContent>
      </Menu>
      <FinderOptions {...props} />
      {props.children}
    </PanelHeader>
  );
}

interface AddMenuItemsProps {
  readonly disabled: boolean;
  readonly onUpload: () => void;
  readonly onCreate: () => void;
}

export function AddMenuItems({ disabled, onUpload, onCreate }: AddMenuItemsProps) {
  return (
    <>
      <MenuItem disabled={disabled} onClick={onUpload}>
        <UploadIcon />
        Upload files…
      </MenuItem>
      <MenuItem disabled={disabled} onClick={onCreate}>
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

function FinderOptions(props: FinderToolbarProps) {
  const { view, onView, onHistory, onDeleted, canRefresh, onRefresh } = props;
  return (
    <Menu>
      <MenuTrigger render={<IconButton label="Finder options" />}>
        <MoreIcon />
      </MenuTrigger>
      <MenuContent>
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
        {onHistory && (
          <MenuItem onClick={onHistory}>
            <HistoryIcon />
            History
          </MenuItem>
        )}
        {onDeleted && (
          <MenuItem onClick={onDeleted}>
            <RecentlyDeletedIcon />
            Recently deleted
          </MenuItem>
        )}
        <MenuItem disabled={!canRefresh} onClick={onRefresh}>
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
