import { parentPath } from "~/pages/repositories/path-names.ts";
import { parseRepoPathKey } from "~/pages/threads/tabs/home-search.ts";
import { isFileTab } from "~/pages/threads/tabs/tab-keys.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ChevronDownIcon, CloseIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuIconItem, MenuItem, MenuSplitRow, MenuTrigger } from "~/pages/ui/menu.tsx";
import { TabIcon } from "./tab-icon.tsx";
import { useTabLabel } from "./use-tab-label.ts";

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
        {hidden.map((key) => (
          <HiddenTab
            key={key}
            {...place}
            tabKey={key}
            isUnsaved={isUnsaved(key)}
            onPick={onPick}
            onClose={onClose}
          />
        ))}
      </MenuContent>
    </Menu>
  );
}

interface HiddenTabProps extends Pick<
  MoreTabsMenuProps,
  "workspaceId" | "repositoryId" | "onPick" | "onClose"
> {
  readonly tabKey: string;
  readonly isUnsaved: boolean;
}

function HiddenTab({ tabKey, isUnsaved, onPick, onClose, ...place }: HiddenTabProps) {
  const label = useTabLabel(place.workspaceId, tabKey);
  return (
    <MenuSplitRow>
      <MenuItem className="h-12" onClick={() => onPick(tabKey)}>
        {/* Small pictures are wider than icons. */}
        <span className="grid w-5 shrink-0 place-items-center">
          <TabIcon {...place} tabKey={tabKey} />
        </span>
        <span className="grid min-w-0 flex-1">
          <span className="truncate">{label}</span>
          {isFileTab(tabKey) && (
            <span className="truncate text-meta">{parentPath(parseRepoPathKey(tabKey).path).slice(1)}</span>
          )}
        </span>
        {isUnsaved && (
          <span className="size-2 shrink-0 rounded-full bg-fg-secondary">
            <span className="sr-only">Not saved</span>
          </span>
        )}
      </MenuItem>
      <MenuIconItem
        label={`Close ${label}`}
        // The question about unsaved text lies behind the menu.
        closeOnClick={isUnsaved}
        onClick={() => onClose(tabKey)}
      >
        <CloseIcon />
      </MenuIconItem>
    </MenuSplitRow>
  );
}
