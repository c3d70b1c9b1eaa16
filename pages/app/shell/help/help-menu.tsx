import { useShortcutHints } from "~/pages/base/shortcuts/hints.ts";
import { supportAddress } from "~/pages/base/support-address.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { HelpIcon, KeyboardIcon, MailIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { KeyCaps } from "./key-caps.tsx";

/** The way to the keyboard's commands, and to people who help. */
export function HelpMenu({ onShortcuts }: { readonly onShortcuts: () => void }) {
  const hints = useShortcutHints();
  return (
    <Menu>
      <MenuTrigger
        render={
          <IconButton label="Help" side="top">
            <HelpIcon />
          </IconButton>
        }
      />
      <MenuContent side="top" align="end" className="w-56">
        <MenuItem onClick={onShortcuts}>
          <KeyboardIcon />
          <span className="flex-1">Keyboard shortcuts</span>
          <KeyCaps parts={hints.keys("app.help")} />
        </MenuItem>
        <MenuItem render={<a href={`mailto:${supportAddress}`} target="_blank" rel="noreferrer" />}>
          <MailIcon />
          Email support
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}
