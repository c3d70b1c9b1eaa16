import { IconButton } from "~/pages/ui/icon-button.tsx";
import {
  BackdropIcon,
  GuidesIcon,
  MoreIcon,
  RotateLeftIcon,
  RotateRightIcon,
  RotationIcon,
} from "~/pages/ui/icons.tsx";
import {
  Menu,
  MenuContent,
  MenuGroup,
  MenuGroupLabel,
  MenuIconItem,
  MenuItem,
  MenuRadioGroup,
  MenuRadioItem,
  MenuSplitRow,
  MenuSubmenu,
  MenuTrigger,
} from "~/pages/ui/menu.tsx";
import { guideOf, type PictureLook } from "./picture-look.ts";
import { viewerBackgrounds, viewerGuides } from "./viewer-guides.ts";

interface ViewOptionsMenuProps {
  readonly look: PictureLook;
  readonly onLook: (change: Partial<PictureLook>) => void;
  readonly container: HTMLElement | undefined;
}

/** Turns the picture, and puts lines over it and a colour behind it. */
export function ViewOptionsMenu({ look, onLook, container }: ViewOptionsMenuProps) {
  const { turns, guide, background } = look;
  const degrees = turns * 90;
  return (
    <Menu>
      <MenuTrigger
        render={
          <IconButton label="View options">
            <MoreIcon />
          </IconButton>
        }
      />
      <MenuContent side="top" container={container} aria-label="View options">
        <MenuSplitRow>
          <MenuItem
            closeOnClick={false}
            aria-label={turns ? `Reset rotation from ${degrees}°` : "Rotation 0°"}
            onClick={() => onLook({ turns: 0 })}
          >
            <RotationIcon />
            Rotation
          </MenuItem>
          <MenuIconItem
            label="Turn left"
            closeOnClick={false}
            onClick={() => onLook({ turns: (turns + 3) % 4 })}
          >
            <RotateLeftIcon size={16} />
          </MenuIconItem>
          <span aria-hidden className="w-9 text-center text-sm text-fg-tertiary tabular-nums">
            {degrees}°
          </span>
          <MenuIconItem
            label="Turn right"
            closeOnClick={false}
            onClick={() => onLook({ turns: (turns + 1) % 4 })}
          >
            <RotateRightIcon size={16} />
          </MenuIconItem>
        </MenuSplitRow>
        <MenuSubmenu icon={GuidesIcon} label="Guides" value={guideOf(guide)?.name ?? "Off"}>
          <MenuRadioGroup value={guide} onValueChange={(next: string) => onLook({ guide: next })}>
            <MenuRadioItem value="off">Off</MenuRadioItem>
            {Object.entries(viewerGuides).map(([group, guides]) => (
              <MenuGroup key={group}>
                <MenuGroupLabel>{group}</MenuGroupLabel>
                {Object.entries(guides).map(([key, { name }]) => (
                  <MenuRadioItem key={key} value={key}>
                    {name}
                  </MenuRadioItem>
                ))}
              </MenuGroup>
            ))}
          </MenuRadioGroup>
        </MenuSubmenu>
        <MenuSubmenu icon={BackdropIcon} label="Background" value={viewerBackgrounds[background]}>
          <MenuRadioGroup
            value={background}
            onValueChange={(next: PictureLook["background"]) => onLook({ background: next })}
          >
            {Object.entries(viewerBackgrounds).map(([key, name]) => (
              <MenuRadioItem key={key} value={key}>
                {name}
              </MenuRadioItem>
            ))}
          </MenuRadioGroup>
        </MenuSubmenu>
      </MenuContent>
    </Menu>
  );
}
