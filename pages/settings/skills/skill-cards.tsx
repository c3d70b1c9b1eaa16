import type { ReactNode } from "react";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { iconSize, MoreIcon, SkillIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuTrigger } from "~/pages/ui/menu.tsx";
import { SkeletonShape } from "~/pages/ui/skeleton.tsx";

export function ListItemGrid({ children }: { readonly children: ReactNode }) {
  // The negative margin makes up for the padding of the cards, so that their content lines up with
  // the text around the grid.
  return <div className="-mx-2 grid grid-cols-1 gap-2 sm:grid-cols-2">{children}</div>;
}

/**
 * Hidden from screen readers, so whoever shows it has to announce the loading in some other way.
 */
export function ListItemCardSkeleton() {
  return (
    <div aria-hidden className="flex items-center gap-3 p-2">
      <SkeletonShape shape="block" className="size-14 shrink-0 rounded-xl" />
      <div className="grid flex-1 gap-2">
        <SkeletonShape className="w-1/2" />
        <SkeletonShape className="h-2 w-3/4" />
      </div>
    </div>
  );
}

/** Stands for a skill, which has no picture of its own. */
export function SkillPicturePlaceholder() {
  // Fills its parent, which therefore has to set the size and round the corners.
  return (
    <span aria-hidden className="grid size-full place-items-center bg-fill text-fg-secondary">
      <SkillIcon size={iconSize.lg} />
    </span>
  );
}

interface MoreForMenuProps {
  readonly name: string;
  /** The items of the menu. */
  readonly children: ReactNode;
}

/**
 * The name goes into the button's label, which tells apart several such buttons on one page.
 */
export function MoreForMenu({ name, children }: MoreForMenuProps) {
  return (
    <Menu>
      <MenuTrigger
        render={
          <IconButton label={`More for ${name}`}>
            <MoreIcon />
          </IconButton>
        }
      />
      <MenuContent>{children}</MenuContent>
    </Menu>
  );
}
