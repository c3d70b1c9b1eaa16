import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { LeaveIcon, MoreIcon, PeopleIcon, SettingsIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from "~/pages/ui/menu.tsx";

export type SpaceDialogSection = "people" | "general" | "leave";

interface SpaceOptionsMenuProps {
  readonly space: Pick<Space, "name">;
  readonly onOpen: (section: SpaceDialogSection) => void;
}

/** What can be done with a Space. */
export function SpaceOptionsMenu({ space, onOpen }: SpaceOptionsMenuProps) {
  return (
    <Menu>
      <MenuTrigger
        render={
          <IconButton label={`${space.name} options`} variant="bare" size="xs">
            <MoreIcon />
          </IconButton>
        }
      />
      <MenuContent align="start">
        <MenuItem onClick={() => onOpen("people")}>
          <PeopleIcon />
          People
        </MenuItem>
        <MenuItem onClick={() => onOpen("general")}>
          <SettingsIcon />
          Space settings
        </MenuItem>
        <MenuSeparator />
        <MenuItem onClick={() => onOpen("leave")}>
          <LeaveIcon />
          Leave Space
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}
