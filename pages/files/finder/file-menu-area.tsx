import { type ComponentProps, type ReactNode, useState } from "react";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { ContextMenu, ContextMenuTrigger, MenuPopup } from "~/pages/ui/menu.tsx";
import { openContextMenuFromKey } from "~/pages/ui/open-context-menu.ts";
import { filePathAt } from "./item-attributes.ts";

interface FileMenuAreaProps extends ComponentProps<"section"> {
  readonly fileAt: (path: string) => FileEntry;
  readonly renderMenu: (file: FileEntry) => ReactNode;
  /** The menu of what is no file; nothing where there is none. */
  readonly renderElsewhere?: (target: Element) => ReactNode;
}

/** What the menu is open for. */
type MenuTarget = { readonly file: FileEntry } | { readonly element: Element };

/** Gives all that stands for a file the menu of that file, for the pointer and for the keyboard. */
export function FileMenuArea({
  fileAt,
  renderMenu,
  renderElsewhere = noMenu,
  children,
  ...area
}: FileMenuAreaProps) {
  const [shown, setShown] = useState<MenuTarget>();
  const targetAt = (element: Element): MenuTarget | undefined => {
    const path = filePathAt(element);
    if (path !== undefined) return { file: fileAt(path) };
    return renderElsewhere(element) ? { element } : undefined;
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
          // React also sends events of dialogs and menus here, which lie elsewhere in the page.
          const isInside = target instanceof Element && currentTarget.contains(target);
          const next = isInside ? targetAt(target) : undefined;
          if (next) setShown(next);
          else event.preventBaseUIHandler();
        }}
      >
        {children}
      </ContextMenuTrigger>
      {shown && "file" in shown ? (
        <MenuPopup aria-label={`Actions for ${shown.file.name}`}>{renderMenu(shown.file)}</MenuPopup>
      ) : (
        <MenuPopup aria-label="Add to this folder">{shown && renderElsewhere(shown.element)}</MenuPopup>
      )}
    </ContextMenu>
  );
}

function noMenu(): undefined {}
