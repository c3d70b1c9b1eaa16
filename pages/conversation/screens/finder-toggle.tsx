import { use } from "react";
import { SidePanelContext } from "~/pages/threads/tabs/side-panel-context.ts";
import { Button } from "~/pages/ui/button.tsx";
import { FolderIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";

/** Shows the files beside the chat, or puts them away. */
export function FinderToggle() {
  const { isOpen, toggle } = use(SidePanelContext);
  return (
    <Tooltip label={isOpen ? "Hide Finder" : "Show Finder"} shortcut="app.panel">
      <Button variant="ghost" size="sm" aria-pressed={isOpen} onClick={({ detail }) => toggle(detail === 0)}>
        <FolderIcon />
        Finder
      </Button>
    </Tooltip>
  );
}
