import { use } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { FolderIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { HomePanelContext } from "./home-panel-context.ts";

/** Shows the files beside the chat, or puts them away. */
export function FinderToggle() {
  const panel = use(HomePanelContext);
  return (
    panel && (
      <Tooltip label={panel.isOpen ? "Hide Finder" : "Show Finder"} shortcut="app.panel">
        <Button variant="ghost" size="sm" aria-pressed={panel.isOpen} onClick={panel.toggle}>
          <FolderIcon />
          Finder
        </Button>
      </Tooltip>
    )
  );
}
