/*
 * Draws three sample menus in one gallery section: an options menu behind an icon button, a
 * versions menu behind a text button, and a right-click menu. The first two keep their choices in
 * React state and hand the value and its setter to the menu parts, so a click on a choice goes
 * through the setter and comes back as the checked item. The plain items have no click handler
 * here, so picking one changes no state.
 */
import { useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import {
  AddIcon,
  DeleteIcon,
  DownloadIcon,
  EditIcon,
  FilterIcon,
  iconSize,
  MoreIcon,
  VideoIcon,
} from "~/pages/ui/icons.tsx";
import {
  ContextMenu,
  ContextMenuTrigger,
  Menu,
  MenuCaption,
  MenuCheckboxItem,
  MenuContent,
  MenuGroup,
  MenuGroupLabel,
  MenuIconItem,
  MenuItem,
  MenuPopup,
  MenuRadioGroup,
  MenuRadioItem,
  MenuSeparator,
  MenuSplitRow,
  MenuSubmenu,
  MenuTrigger,
} from "~/pages/ui/menu.tsx";
import { GallerySection } from "./frame.tsx";

export function GalleryMenus() {
  return (
    <GallerySection name="Menu">
      <OptionsMenu />
      <VersionsMenu />
      <ContextMenu>
        <ContextMenuTrigger className="grid h-16 w-48 place-items-center rounded-xl border border-dashed border-line text-sm text-fg-tertiary">
          Right-click here
        </ContextMenuTrigger>
        <MenuPopup className="w-48">
          <MenuItem>
            <AddIcon size={iconSize.md} />
            New folder
          </MenuItem>
        </MenuPopup>
      </ContextMenu>
    </GallerySection>
  );
}

/**
 * Two radio groups share the one `view` state, the one under View and the one in the Sort submenu,
 * because both use the values "grid" and "list". Picking Date in the submenu sets "list", which
 * also checks List above and turns the submenu's value from Name to Date.
 */
function OptionsMenu() {
  // The start value has to equal the `value` of a radio item, or no item would start out checked.
  const [view, setView] = useState("grid");
  const [showsHidden, setShowsHidden] = useState(false);
  return (
    <Menu>
      <MenuTrigger
        render={
          <IconButton size="md" label="Options">
            <MoreIcon />
          </IconButton>
        }
      />
      <MenuContent>
        <MenuCaption>photo.jpg</MenuCaption>
        <MenuGroup>
          <MenuGroupLabel>View</MenuGroupLabel>
          <MenuRadioGroup value={view} onValueChange={setView}>
            <MenuRadioItem value="grid">Grid</MenuRadioItem>
            <MenuRadioItem value="list">List</MenuRadioItem>
          </MenuRadioGroup>
          <MenuCheckboxItem checked={showsHidden} onCheckedChange={setShowsHidden}>
            Hidden files
          </MenuCheckboxItem>
        </MenuGroup>
        <MenuSeparator />
        <MenuSplitRow>
          <MenuItem>
            <EditIcon size={iconSize.md} />
            Video of v2
          </MenuItem>
          <MenuIconItem label="Download the video of v2">
            <DownloadIcon size={iconSize.md} />
          </MenuIconItem>
        </MenuSplitRow>
        <MenuSubmenu icon={FilterIcon} label="Sort" value={view === "grid" ? "Name" : "Date"}>
          <MenuRadioGroup value={view} onValueChange={setView}>
            <MenuRadioItem value="grid">Name</MenuRadioItem>
            <MenuRadioItem value="list">Date</MenuRadioItem>
          </MenuRadioGroup>
        </MenuSubmenu>
        <MenuItem>
          <EditIcon size={iconSize.md} />
          Rename…
        </MenuItem>
        <MenuItem disabled>
          <AddIcon size={iconSize.md} />
          Disabled
        </MenuItem>
        <MenuItem tone="danger">
          <DeleteIcon size={iconSize.md} />
          Delete…
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}

/**
 * One radio group spans both labels and the split row, so versions and exports make up a single
 * choice: picking "mp4:1" unchecks "v:2". The prefixes keep "v:1" apart from "mp4:1", the video of
 * that same version. The download button sets `closeOnClick` to false, so the menu stays open
 * after a click on it.
 */
function VersionsMenu() {
  const [version, setVersion] = useState("v:2");
  return (
    <Menu>
      <MenuTrigger
        render={
          <Button variant="secondary" size="sm">
            Versions, as tiles
          </Button>
        }
      />
      <MenuContent align="start" className="w-85">
        <MenuRadioGroup value={version} onValueChange={setVersion}>
          <MenuGroupLabel>Versions</MenuGroupLabel>
          <VersionTile value="v:2" name="v2" detail="Saved · You · Oct 17" />
          <VersionTile value="v:1" name="v1" detail="Saved · You · Oct 17" />
          <MenuGroupLabel>Exports</MenuGroupLabel>
          <MenuSplitRow>
            <VersionTile value="mp4:1" name="Video of v1" detail="You · Oct 16" />
            <MenuIconItem label="Download the video of v1" closeOnClick={false}>
              <DownloadIcon size={iconSize.md} />
            </MenuIconItem>
          </MenuSplitRow>
        </MenuRadioGroup>
      </MenuContent>
    </Menu>
  );
}

/**
 * `value` is what the radio group compares with its own; `name` and `detail` are just the two
 * lines of text.
 */
interface VersionTileProps {
  readonly value: string;
  readonly name: string;
  readonly detail: string;
}

/**
 * Has to sit inside a `MenuRadioGroup`, since it passes on a value but no checked state. `min-w-0`
 * lets the grid get narrower than its text, without which `truncate` would have nothing to cut.
 */
function VersionTile({ value, name, detail }: VersionTileProps) {
  return (
    <MenuRadioItem value={value} indicator="tile" icon={<VideoIcon size={iconSize.md} />}>
      <span className="grid min-w-0">
        <span className="truncate font-medium">{name}</span>
        <span className="truncate text-meta">{detail}</span>
      </span>
    </MenuRadioItem>
  );
}
