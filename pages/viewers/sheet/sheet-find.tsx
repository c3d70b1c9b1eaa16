/*
 * Fits the general find bar to a workbook: it passes on the search state and adds a menu that
 * narrows the sheet to matching rows. It keeps no state of its own, so the bar and the menu show
 * what find holds, and typing, stepping and ticking the option go back to it.
 */
import type { RefObject } from "react";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { FilterIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuCheckboxItem, MenuContent, MenuTrigger } from "~/pages/ui/menu.tsx";
import { FindBar } from "~/pages/viewers/find/find-bar.tsx";
import type { SheetFindState } from "./use-sheet-find.ts";

interface SheetFindProps {
  readonly keys: RefObject<Element | null>;
  readonly find: SheetFindState;
  /**
   * Comes apart from find, so the parent decides what closing does, while opening goes straight to
   * the state.
   */
  readonly onClose: () => void;
}

export function SheetFind({ keys, find, onClose }: SheetFindProps) {
  return (
    <FindBar
      keys={keys}
      open={find.isOpen}
      label="Find in the workbook"
      query={find.query}
      found={find.found}
      canStep={find.canStep}
      openShortcut="sheet.find"
      closeShortcut="sheet.closeFind"
      onOpen={find.open}
      onClose={onClose}
      onQuery={find.setQuery}
      onStep={find.step}
    >
      <span aria-hidden className="mx-1 h-4 w-px shrink-0 bg-line" />
      <Menu>
        <MenuTrigger
          render={
            <IconButton label="Find options" aria-pressed={find.onlyMatches}>
              <FilterIcon />
            </IconButton>
          }
        />
        <MenuContent>
          <MenuCheckboxItem closeOnClick checked={find.onlyMatches} onCheckedChange={find.setOnlyMatches}>
            Matching rows only
          </MenuCheckboxItem>
        </MenuContent>
      </Menu>
    </FindBar>
  );
}
