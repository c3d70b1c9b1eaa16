import { type ComponentProps, type ReactNode, useState } from "react";
import { ContextMenu, ContextMenuTrigger, MenuPopup } from "~/pages/ui/menu.tsx";
import { openContextMenuFromKey } from "~/pages/ui/open-context-menu.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { filePathAt } from "./item-attributes.ts";

interface FileMenuAreaProps extends ComponentProps<"section"> {
  readonly fileAt: (path: string) => FileEntry;
  readonly renderMenu: (file: FileEntry) => ReactNode;
  /** The menu of what is no file; nothing where there is none. */
  readonly renderElsewhere?: (target: Element) => ReactNode;
}

interface ShownMenu {
  readonly label: string;
  readonly items: () => ReactNode;
}

/** Gives all that stands for a file the menu of that file, for the pointer and for the keyboard. */
export function FileMenuArea({
  fileAt,
  renderMenu,
  renderElsewhere = noMenu,
  children,
  ...area
}: FileMenuAreaProps) {
  const [shown, setShown] = useState<ShownMenu>();
  const menuAt = (target: Element): ShownMenu | undefined => {
    const path = filePathAt(target);
    if (path === undefined)
      return renderElsewhere(target)
        ? { label: "Add to this folder", items: () => renderElsewhere(target) }
        : undefined;
    const file = fileAt(path);
    return { label: `Actions for ${file.name}`, items: () => renderMenu(file) };
  };
  return (
    <ContextMenu>
      <ContextMenuTrigger
        render={<section {...area} />}
        onKeyDown={(event) => {
          if (filePathAt(event.target) !== undefined) openContextMenuFromKey(event);
        }}
        onContextMenu={(event) => {
          const { target, currentTarget } = event;
          // What floats over the page is inside only in the eyes of React.
          const isInside = target instanceof Element && currentTarget.contains(target);
          const menu = isInside ? menuAt(target) : undefined;
          if (menu) setShown(menu);
          else event.preventBaseUIHandler();
        }}
      >
        {children}
      </ContextMenuTrigger>
      <MenuPopup aria-label={shown?.label}>{shown?.items()}</MenuPopup>
    </ContextMenu>
  );
}

function noMenu(): undefined {}
