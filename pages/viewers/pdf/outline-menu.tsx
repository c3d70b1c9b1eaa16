import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { TreeIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import type { PdfOutlineEntry } from "./pdf-outline.ts";
import type { PdfShown } from "./pdf-page.tsx";
import { scrollToPdfPage } from "./scroll-to-page.ts";

interface PdfOutlineMenuProps {
  readonly shown: PdfShown;
  readonly outline: readonly PdfOutlineEntry[];
}

/** The headings of a document, to jump to. */
export function PdfOutlineMenu({ shown, outline }: PdfOutlineMenuProps) {
  return (
    <Menu>
      <MenuTrigger render={<IconButton label="Outline" side="top" round />}>
        <TreeIcon />
      </MenuTrigger>
      <MenuContent
        aria-label="Outline"
        side="top"
        align="start"
        className="w-72 sm:max-h-[min(var(--available-height),480px)]"
      >
        {outline.map(({ title, level, page, down }, index) => (
          <MenuItem
            // oxlint-disable-next-line react/no-array-index-key -- headings repeat, and the list never changes
            key={index}
            disabled={page === undefined}
            onClick={() => page !== undefined && scrollToPdfPage(shown, page, down)}
            className={cn(level === 1 && "ps-6", level > 1 && "ps-10")}
          >
            <span className="truncate">{title}</span>
          </MenuItem>
        ))}
      </MenuContent>
    </Menu>
  );
}
