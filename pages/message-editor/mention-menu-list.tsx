/*
 * Draws the mention menu as a listbox above the writing box, while the choice itself is held by
 * the parent and comes in as an index. Rows report hovering and clicking upwards. After each
 * render the active row is scrolled into view, and then the text about it is placed beside the
 * menu at the row's height. Both steps find that row through its aria-selected attribute, so the
 * markup has to keep exactly one row selected.
 */
import { type ReactNode, type RefObject, useLayoutEffect, useRef } from "react";
import { AppIcon } from "~/pages/agent-pages/apps/app-icon.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { SkillIcon } from "~/pages/ui/icons.tsx";
import { MentionFilePicture } from "./mention-file-picture.tsx";
import type { MentionMenuItem, MentionMenuItems } from "./mention-menu-items.ts";
import type { MentionPictureInfo } from "./mention-picture-element.ts";
import type { MentionTrigger } from "./mention-trigger.ts";

interface MentionMenuListProps extends MentionMenuItems {
  /**
   * Also the start of every option's id, so it must be unique on the page.
   */
  readonly id: string;
  readonly trigger: MentionTrigger;
  /** The chosen item's place in the list. */
  readonly active: number;
  /** From the left edge of the box below. */
  readonly left: number;
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly onPicture: (path: string, picture: MentionPictureInfo) => void;
  readonly onHover: (index: number) => void;
  readonly onPick: (item: MentionMenuItem) => void;
}

/** The width of the text about an item, with the gap before it. */
const aboutRoomPx = 272;
/**
 * The same 4px as the list's own padding, on a default root font size.
 */
const airPx = 4;

/** What can be mentioned, over the box in which the person writes. */
export function MentionMenuList({
  id,
  trigger,
  items,
  waiting,
  failed,
  active,
  left,
  workspaceId,
  repositoryId,
  onPicture,
  onHover,
  onPick,
}: MentionMenuListProps) {
  const menu = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const about = useRef<HTMLParagraphElement>(null);
  // Undefined when the list is empty or the index lies past its end, and then no text is drawn.
  const text = items[active]?.about;
  // Needed on scroll as well: the text sits outside the scrolling list and wouldn't move with its
  // row.
  const place = () => placeAbout(menu, list, about);

  // Has no dependency list on purpose of position: new items, a new choice or a new text can each
  // move the row. Scrolling goes first because the placing reads the scroll position.
  useLayoutEffect(() => {
    showActiveRow(list.current);
    placeAbout(menu, list, about);
  });

  return (
    <div
      ref={menu}
      role="presentation"
      style={{ left }}
      className={cn(
        "absolute bottom-[calc(100%+8px)] z-popup w-80 origin-bottom-left rounded-xl bg-overlay shadow-ui-overlay",
        "cursor-default transition-[opacity,scale] starting:scale-97 starting:opacity-0",
        "max-sm:inset-x-0! max-sm:w-auto",
      )}
      // The person goes on typing.
      onMouseDown={(event) => event.preventDefault()}
    >
      <div
        ref={list}
        id={id}
        role="listbox"
        aria-label={trigger.char === "/" ? "Skills" : "Mention"}
        className="relative max-h-[min(360px,50vh)] overflow-y-auto p-1"
        hidden={items.length === 0}
        onScroll={place}
      >
        {items.map((item, index) => (
          <MenuRow
            key={`${item.group} ${item.mention.ref}`}
            id={optionId(id, index)}
            item={item}
            isFirst={item.group !== items[index - 1]?.group}
            isActive={index === active}
            picture={<ItemPicture item={item} {...{ workspaceId, repositoryId, onPicture }} />}
            onHover={() => onHover(index)}
            onPick={() => onPick(item)}
          />
        ))}
      </div>
      {/* There from the start: only a change of it is said. */}
      <output className="block text-sm text-fg-tertiary not-empty:px-3 not-empty:py-2.5">
        {items.length === 0 && !failed && emptyText(trigger, waiting)}
      </output>
      {Boolean(failed) && <ErrorNotice className="px-3 pb-2" error={failed} />}
      {text && (
        <p
          ref={about}
          className={cn(
            "absolute w-66 rounded-xl bg-overlay p-3 text-xs text-fg-secondary shadow-ui-overlay max-sm:hidden",
            "animate-fade",
          )}
        >
          <span className="line-clamp-6">{text}</span>
        </p>
      )}
    </div>
  );
}

/**
 * For a menu "m" the third row is "m-2".
 */
export function optionId(menuId: string, index: number): string {
  return `${menuId}-${index}`;
}

interface MenuRowProps {
  readonly id: string;
  readonly item: MentionMenuItem;
  /** The first of its group. */
  readonly isFirst: boolean;
  readonly isActive: boolean;
  readonly picture: ReactNode;
  readonly onHover: () => void;
  readonly onPick: () => void;
}

/**
 * Hovering listens for movement of the pointer, so a row that the keys scroll under a resting
 * pointer doesn't take the choice. The active row doesn't listen at all, which spares a call for
 * every further move.
 */
function MenuRow({ id, item, isFirst, isActive, picture, onHover, onPick }: MenuRowProps) {
  // The description appears inside the active row only on narrow screens, where the text beside
  // the menu is hidden.
  const { mention, group, meta, about } = item;
  return (
    <>
      {isFirst && (
        <div role="presentation" className="px-2 pt-2 pb-1 text-group-label first:pt-1">
          {group}
        </div>
      )}
      {/* The keys are the editor's, which keeps the focus. */}
      {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/interactive-supports-focus */}
      <div
        id={id}
        role="option"
        aria-selected={isActive}
        className={cn(
          "flex min-h-(--row-height) items-center gap-2 rounded-lg px-2 py-1 select-none",
          isActive && "bg-state-hover",
        )}
        onPointerMove={isActive ? undefined : onHover}
        onClick={onPick}
      >
        {picture}
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="truncate text-sm">{mention.label}</span>
          {meta && <span className="truncate text-meta">{meta}</span>}
          {isActive && about && <span className="line-clamp-2 text-meta sm:hidden">{about}</span>}
        </span>
      </div>
    </>
  );
}

type ItemPictureProps = Pick<MentionMenuListProps, "workspaceId" | "repositoryId" | "onPicture"> & {
  readonly item: MentionMenuItem;
};

const pictureClass = "size-7 shrink-0 rounded-lg";
/**
 * Gives an icon the same outer size as a picture, so that labels line up and nothing shifts when a
 * picture arrives.
 */
const iconBoxClass = cn(
  pictureClass,
  "grid place-items-center bg-fill text-fg-secondary [&>.lucide]:size-3.5",
);

/**
 * The rest holds the two ids and the callback, and only files use it.
 */
function ItemPicture({ item: { mention, icon = "", poster }, ...place }: ItemPictureProps) {
  switch (mention.kind) {
    case "app":
      return <AppIcon id={mention.ref} icon={icon} className={pictureClass} />;
    case "file":
      return (
        <MentionFilePicture
          path={mention.ref}
          poster={poster}
          className={cn(pictureClass, "object-cover")}
          iconClassName={iconBoxClass}
          {...place}
        />
      );
    case "skill":
      return (
        <span className={iconBoxClass}>
          <SkillIcon aria-hidden />
        </span>
      );
    default:
      return mention.kind satisfies never;
  }
}

/**
 * Shown only with no items and no failure. Waiting is tested first, so that a search still under
 * way isn't reported as without matches.
 */
function emptyText({ char, query }: MentionTrigger, waiting: boolean): string {
  if (waiting) return "Looking…";
  if (char === "/") return `No skills match “${query}”`;
  return query ? `Nothing matches “${query}”` : "Type a name to find a file";
}

/** With the heading above the first row, and a little air beside the others. */
function showActiveRow(list: HTMLElement | null): void {
  const row = activeRow(list);
  if (!list || !row) return;
  // The least scroll at which the row's lower edge is visible. A row at 400px, 36px high, in a
  // list 360px high gives 400 + 36 + 4 - 360 = 80.
  const highest = row.offsetTop + row.offsetHeight + airPx - list.clientHeight;
  const isFirst = row === list.querySelector("[role=option]");
  // Moves only as far as needed. With that row, a scroll of 0 becomes 80, one of 500 becomes 396,
  // and one of 200 stays.
  list.scrollTop = isFirst ? 0 : Math.max(highest, Math.min(row.offsetTop - airPx, list.scrollTop));
}

function placeAbout(
  menu: RefObject<HTMLElement | null>,
  list: RefObject<HTMLElement | null>,
  about: RefObject<HTMLElement | null>,
): void {
  const row = activeRow(list.current);
  // The text is missing for items without a description, so there is often nothing to place.
  if (!menu.current || !list.current || !row || !about.current) return;
  // With a window of 1000px and the menu ending at 800px, 200px are left; that is under 272, so
  // the text goes to the left side.
  const room = window.innerWidth - menu.current.getBoundingClientRect().right;
  const { style } = about.current;
  // The row's offset counts from the top of the list's content, so what is scrolled away has to
  // come off.
  style.top = `${row.offsetTop - list.current.scrollTop}px`;
  // The side not used is cleared, or a value from an earlier placing would remain.
  style.left = room < aboutRoomPx ? "" : "calc(100% + 8px)";
  style.right = room < aboutRoomPx ? "calc(100% + 8px)" : "";
}

function activeRow(list: HTMLElement | null): HTMLElement | undefined {
  return list?.querySelector<HTMLElement>('[aria-selected="true"]') ?? undefined;
}
