/*
 * Shows which version of something is current and lets a person pick another, as a chip with a
 * menu, as a panel's chip with pictures, or as a plain list. Nothing here stores the choice:
 * `current` comes in, `onSelect` reports the picked value, and the caller passes the new `current`
 * back. The three forms share one way of naming a version and one row layout, and the panel turns
 * to a grid of tiles as soon as one version has a picture.
 */
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { Chip, chipVariants } from "./chip.tsx";
import { cn } from "./class-names.ts";
import { ChevronDownIcon, iconSize } from "./icons.tsx";
import { Menu, MenuContent, MenuGroupLabel, MenuRadioGroup, MenuRadioItem, MenuTrigger } from "./menu.tsx";
import { ListRowMeta, ListRowText, listRowVariants } from "./rows.tsx";
import { Thumb } from "./thumb.tsx";

/**
 * `value` serves as React key, as radio value and in the comparison with `current`, so it must be
 * unique within a list.
 */
interface Version {
  /** which version it is */
  readonly value: string;
  /** "v" and the value when absent */
  readonly name?: string | undefined;
  /** what changed */
  readonly label?: string | undefined;
  readonly when?: string | undefined;
  readonly thumb?: ReactNode;
  /** a picture's address */
  readonly poster?: string | undefined;
}

/**
 * Shared by both kinds of chip, so that they look the same while their menu is open.
 */
const openTint = "film over:film-state-selected data-popup-open:film-state-selected";

/** The chip that opens the versions of what a panel shows. */
export const versionChipClass = cn(
  "inline-flex h-(--chip-h) max-w-full min-w-0 cursor-pointer items-center gap-1.5 rounded-lg bg-fill ps-2 pe-1.5",
  "text-xs font-medium tabular-nums",
  openTint,
);

interface VersionPickerProps {
  readonly current: string;
  readonly versions?: readonly Version[];
  /**
   * Without it nothing can be chosen: the plain picker shrinks to a chip without a menu, while the
   * panel still opens its menu, with the items disabled.
   */
  readonly onSelect?: ((value: string) => void) | undefined;
  /** In a panel the chip shows the version's picture, and the menu lists the newest version first. */
  readonly panel?: boolean;
  readonly label?: string;
  readonly className?: string;
}

/** Which version of a result is on screen, and the others to choose from. */
export function VersionPicker({
  current,
  versions = [],
  onSelect,
  panel = false,
  label = "Versions",
  className,
}: VersionPickerProps) {
  if (panel) {
    return (
      <VersionPanel
        current={current}
        versions={versions}
        onSelect={onSelect}
        label={label}
        className={className}
      />
    );
  }
  // A menu needs at least two versions and someone to tell. The length of the list decides, even
  // if `current` isn't in it.
  if (versions.length < 2 || !onSelect) return <Chip className={className}>{`v${current}`}</Chip>;
  return (
    <Menu>
      <MenuTrigger
        aria-label={`Version ${current}, one of ${versions.length}`}
        className={cn(chipVariants(), "cursor-pointer", openTint, className)}
      >
        v{current}
        <ChevronDownIcon size={iconSize.xs} className="size-3 text-fg-secondary" />
      </MenuTrigger>
      <MenuContent align="start" className="w-72">
        <MenuRadioGroup value={current} onValueChange={(value: string) => onSelect(value)}>
          <MenuGroupLabel>Versions</MenuGroupLabel>
          {versions.map((version) => (
            <MenuRadioItem key={version.value} value={version.value} className={rowClass(version)}>
              <VersionRow version={version} />
            </MenuRadioItem>
          ))}
        </MenuRadioGroup>
      </MenuContent>
    </Menu>
  );
}

interface VersionPanelProps {
  readonly current: string;
  readonly versions: readonly Version[];
  readonly onSelect: ((value: string) => void) | undefined;
  readonly label: string;
  readonly className: string | undefined;
}

/**
 * Expects the versions oldest first and shows them reversed. `toReversed` makes a copy, so the
 * caller's array keeps its order.
 */
function VersionPanel({ current, versions, onSelect, label, className }: VersionPanelProps) {
  // Turns true when the pointer or the focus first reaches the chip, and never back. From then on
  // the menu's content is mounted even while closed, so its pictures can load before it opens.
  const [isKept, setKept] = useState(false);
  const found = versions.find(({ value }) => value === current);
  // A current version that isn't in the list counts as one more. With one listed version, `v1`,
  // and `3` as current there are two, so the panel shows; with `1` as current there is one, and
  // nothing is drawn.
  if (versions.length + (found ? 0 : 1) < 2) return null;
  // An unlisted current version has only its value, so the chip reads `v3`, say, and its picture
  // frame stays empty.
  const shown = found ?? { value: current };
  // One picture is enough to lay out the whole menu as tiles; a version without one then gets an
  // empty tile.
  const hasPictures = versions.some(({ thumb, poster }) => thumb !== undefined || poster !== undefined);
  const keep = () => setKept(true);
  return (
    <Menu>
      <MenuTrigger
        aria-label={`${label}, showing ${nameOf(shown)}`}
        onPointerEnter={keep}
        onFocus={keep}
        className={cn(versionChipClass, hasPictures && "ps-1", className)}
      >
        {hasPictures && (
          <span className="relative h-5 w-7 shrink-0 overflow-hidden rounded-sm bg-fill *:size-full [&_.lucide]:size-3 [&_[data-badge]]:hidden [&_img]:object-cover">
            <VersionPicture version={shown} />
          </span>
        )}
        {/* Where it is tight, a picture says enough. */}
        <span className={cn("truncate", hasPictures && "@max-lg:hidden")}>{nameOf(shown)}</span>
        <ChevronDownIcon size={iconSize.xs} className="text-fg-secondary" />
      </MenuTrigger>
      <MenuContent align="start" keepMounted={isKept} className={hasPictures ? "w-80" : "w-60"}>
        <MenuRadioGroup value={current} onValueChange={(value: string) => onSelect?.(value)}>
          <MenuGroupLabel>{label}</MenuGroupLabel>
          {hasPictures ? (
            // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- its items hear the other keys
            <div className="grid grid-cols-3 gap-2 p-1" onKeyDown={moveAmongTiles}>
              {versions.toReversed().map((version) => (
                <VersionTile key={version.value} version={version} disabled={!onSelect} />
              ))}
            </div>
          ) : (
            versions.toReversed().map((version) => (
              <MenuRadioItem key={version.value} value={version.value} disabled={!onSelect}>
                <VersionRow version={version} />
              </MenuRadioItem>
            ))
          )}
        </MenuRadioGroup>
      </MenuContent>
    </Menu>
  );
}

/**
 * Has to equal the `grid-cols-3` of the panel's grid, or up and down would land in another column.
 */
const tileColumns = 3;
const tileSteps: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -tileColumns,
  ArrowDown: tileColumns,
};

/** A menu knows only up and down, one item after the other; these lie side by side. */
function moveAmongTiles(event: KeyboardEvent<HTMLElement>): void {
  const tiles = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=menuitemradio]")];
  const step = tileSteps[event.key];
  // Tiles are in reading order. Of seven, ArrowDown goes from index 2 to 5, but from 5 to 8, which
  // doesn't exist. ArrowLeft goes from 3 to 2, the end of the row above, and from 0 to -1, which
  // is undefined too.
  const next = step && tiles[tiles.findIndex((tile) => tile.contains(document.activeElement)) + step];
  if (!next) return;
  event.preventDefault();
  // Otherwise the menu around the grid would hear the same arrow and move the focus a second time.
  event.stopPropagation();
  next.focus();
}

/**
 * The label is cut off at the tile's width, so `title` carries all of it.
 */
function VersionTile({ version, disabled }: { readonly version: Version; readonly disabled: boolean }) {
  return (
    <MenuRadioItem
      indicator="poster"
      value={version.value}
      disabled={disabled}
      title={version.label}
      // Not stretched to the height of the tile beside it, which may have one more line.
      className="-m-1 content-start p-1 data-highlighted:bg-state-hover"
    >
      <span
        className={cn(
          "relative w-full after:absolute after:inset-0 after:rounded-lg after:shadow-ui-media-edge after:content-['']",
          "in-[[data-highlighted]:not([data-checked])]:after:shadow-ui-edge",
          "in-data-checked:after:shadow-ui-selected",
        )}
      >
        <span className="relative block aspect-3/2 overflow-hidden rounded-lg bg-fill *:size-full [&_img]:object-cover">
          <VersionPicture version={version} />
        </span>
      </span>
      <span className="max-w-full truncate text-xs font-medium tabular-nums">{nameOf(version)}</span>
      {version.label && (
        <span className="-mt-1 max-w-full truncate text-xs text-fg-tertiary">{version.label}</span>
      )}
    </MenuRadioItem>
  );
}

interface VersionListProps {
  readonly versions: readonly Version[];
  readonly current: string;
  readonly onSelect: (value: string) => void;
  readonly "aria-label"?: string;
}

/**
 * Keeps the order it is given. `aria-current` is undefined rather than false on the other rows,
 * which leaves the attribute out.
 */
export function VersionList({
  versions,
  current,
  onSelect,
  "aria-label": label = "Versions",
}: VersionListProps) {
  return (
    <ul aria-label={label} className="flex flex-col gap-0.5">
      {versions.map((version) => (
        <li key={version.value}>
          <button
            type="button"
            aria-current={version.value === current || undefined}
            onClick={() => onSelect(version.value)}
            className={cn(listRowVariants({ size: "large" }), "cursor-pointer")}
          >
            <VersionRow version={version} />
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * Draws only `poster`, never `thumb`. The panel uses these rows just when no version has either,
 * so pictures in rows appear in the plain picker and in the list.
 */
function VersionRow({ version }: { readonly version: Version }) {
  return (
    <>
      {version.poster !== undefined && <Thumb src={version.poster} size={32} wide />}
      <ListRowText detail={version.label}>{nameOf(version)}</ListRowText>
      {version.when !== undefined && <ListRowMeta>{version.when}</ListRowMeta>}
    </>
  );
}

/** Pictures are as tall as a menu's row, and need air between them. */
function rowClass({ poster }: Version): string {
  // Tests the same field as the row does, so the padding comes only with a picture.
  return poster === undefined ? "" : "py-1";
}

function VersionPicture({ version }: { readonly version: Version }) {
  // `thumb` wins over `poster`, and with neither the result is false, which React draws as
  // nothing. The `alt` is empty because the version's name is already in the text or the label of
  // the control around it.
  return version.thumb ?? (version.poster !== undefined && <img src={version.poster} alt="" />);
}

function nameOf({ name, value }: Version): string {
  return name ?? `v${value}`;
}
