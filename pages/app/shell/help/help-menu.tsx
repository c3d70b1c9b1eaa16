import { useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useMenuCommand, useShortcutHints, useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { supportAddress } from "~/pages/base/support-address.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { HelpIcon, KeyboardIcon, MailIcon } from "~/pages/ui/icons.tsx";
import { fieldHygieneProps } from "~/pages/ui/input.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { SearchDialogFrame, searchInputClass } from "~/pages/ui/search-dialog-frame.tsx";
import { KeyCaps } from "./key-caps.tsx";
import { ShortcutEditor } from "./shortcut-editor.tsx";

interface HelpMenuProps {
  /** Where its button goes; the commands answer without one too. */
  readonly slot: Element | null;
}

/** The keyboard's commands, and a way to ask people. */
export function HelpMenu({ slot }: HelpMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState("");
  const searchField = useRef<HTMLInputElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const hints = useShortcutHints();
  const open = () => {
    setQuery("");
    setOpen(true);
  };
  useShortcuts("app", undefined, { "app.help": open });
  useMenuCommand("help.shortcuts", open);
  return (
    <>
      {slot &&
        createPortal(
          <Menu>
            <MenuTrigger
              render={
                <IconButton ref={button} label="Help" side="top">
                  <HelpIcon />
                </IconButton>
              }
            />
            <MenuContent side="top" align="end" className="w-56">
              <MenuItem onClick={open}>
                <KeyboardIcon />
                <span className="flex-1">Keyboard shortcuts</span>
                <KeyCaps parts={hints.keys("app.help")} />
              </MenuItem>
              <MenuItem render={<a href={`mailto:${supportAddress}`} target="_blank" rel="noreferrer" />}>
                <MailIcon />
                Email support
              </MenuItem>
            </MenuContent>
          </Menu>,
          slot,
        )}
      <SearchDialogFrame
        open={isOpen}
        onOpenChange={setOpen}
        title="Keyboard shortcuts"
        finalFocus={button}
        input={
          <input
            ref={searchField}
            type="text"
            aria-label="Search shortcuts"
            placeholder="Search shortcuts by name or key"
            {...fieldHygieneProps}
            value={query}
            onChange={(event) => setQuery(event.target.value)}
            className={searchInputClass}
          />
        }
      >
        <ShortcutEditor query={query} searchField={searchField} />
      </SearchDialogFrame>
    </>
  );
}
