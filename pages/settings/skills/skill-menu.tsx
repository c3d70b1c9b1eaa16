/*
 * Builds the menu of a skill from the handlers it is given. An item without a handler is left out,
 * so callers decide what is allowed by what they pass.
 */
import { DeleteIcon, EditIcon, MoveIcon, OpenFileIcon } from "~/pages/ui/icons.tsx";
import { MenuItem, MenuSeparator } from "~/pages/ui/menu.tsx";
import { MoreForMenu } from "./skill-cards.tsx";

interface SkillMenuProps {
  readonly name: string;
  /** Leads to another view of the skill. */
  readonly see?: { readonly label: string; readonly onClick: () => void };
  readonly onRename?: () => void;
  readonly onMove?: () => void;
  /**
   * Brings its separator along, so that no line is left at the end of a menu that can't delete.
   */
  readonly onDelete?: () => void;
}

/** What can be done with a skill. */
export function SkillMenu({ name, see, onRename, onMove, onDelete }: SkillMenuProps) {
  // The slash is part of the button's label: "More for /glazing".
  return (
    <MoreForMenu name={`/${name}`}>
      {see && (
        <MenuItem onClick={see.onClick}>
          <OpenFileIcon />
          {see.label}
        </MenuItem>
      )}
      {onRename && (
        <MenuItem onClick={onRename}>
          <EditIcon />
          Rename
        </MenuItem>
      )}
      {onMove && (
        <MenuItem onClick={onMove}>
          <MoveIcon />
          Move to…
        </MenuItem>
      )}
      {onDelete && (
        <>
          <MenuSeparator />
          <MenuItem tone="danger" onClick={onDelete}>
            <DeleteIcon />
            Delete…
          </MenuItem>
        </>
      )}
    </MoreForMenu>
  );
}
