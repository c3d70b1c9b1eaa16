import { parseRepoPathKey } from "~/pages/conversation/screens/home-search.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ChevronDownIcon, CloseIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuIconItem, MenuItem, MenuSplitRow, MenuTrigger } from "~/pages/ui/menu.tsx";
import { parentPath } from "../client/path-names.ts";
import { TabIcon } from "./tab-icon.tsx";
import { isFileTab, tabLabel } from "./tab-keys.ts";

interface MoreTabsMenuProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly hidden: readonly string[];
  readonly isUnsaved: (key: string) => boolean;
  readonly onPick: (key: string) => void;
  readonly onClose: (key: string) => void;
}

/** The tabs that have no room in the strip. */
export function MoreTabsMenu(props: MoreTabsMenuProps) {
  const { hidden, isUnsaved, onPick, onClose, ...place } = props;
  return (
    <Menu>
      <MenuTrigger render={<IconButton label="More tabs" />}>
        <ChevronDownIcon />
      </MenuTrigger>
      <MenuContent className="w-72">
        {hidden.map((key) => {
          const label = tabLabel(key);
          return (
            <MenuSplitRow key={key}>
              <MenuItem className="h-12" onClick={() => onPick(key)}>
                <TabIcon {...place} tabKey={key} />
                <span className="grid min-w-0 flex-1">
                  <span className="truncate">{label}</span>
                  {isFileTab(key) && (
                    <span className="truncate text-meta">
                      {parentPath(parseRepoPathKey(key).path).slice(1)}
                    </span>
                  )}
                </span>
                {isUnsaved(key) && (
                  <span className="size-2 shrink-0 rounded-full bg-fg-secondary">
                    <span className="sr-only">Not saved</span>
                  </span>
                )}
              </MenuItem>
              <MenuIconItem label={`Close ${label}`} closeOnClick={false} onClick={() => onClose(key)}>
                <CloseIcon />
              </MenuIconItem>
            </MenuSplitRow>
          );
        })}
      </MenuContent>
    </Menu>
  );
}
