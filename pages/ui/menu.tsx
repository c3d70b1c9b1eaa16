import { ContextMenu as HeadlessContext } from "@base-ui/react/context-menu";
import { Menu as Headless } from "@base-ui/react/menu";
import {
  Children,
  type ComponentProps,
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
} from "react";
import { cn } from "./class-names.ts";
import { noteOpener, useMenuFocus } from "./focus/opener.ts";
import { CheckIcon, ChevronRightIcon, iconSize } from "./icons.tsx";

export const Menu = Headless.Root;
export const MenuTrigger = Headless.Trigger;
export const MenuGroup = Headless.Group;
export const MenuRadioGroup = Headless.RadioGroup;
export const ContextMenu = HeadlessContext.Root;
export const ContextMenuTrigger = HeadlessContext.Trigger;

type Classed<Props> = Omit<Props, "className"> & { readonly className?: string };
type PopupProps = Classed<ComponentProps<typeof Headless.Popup>>;
type PositionerProps = ComponentProps<typeof Headless.Positioner>;

/** Submenus open in the same element as the menu around them. */
const MenuContainerContext = createContext<HTMLElement | undefined>(undefined);

/** What every floating list of choices looks like; in narrow windows it is a sheet at the foot. */
export const popupClass = cn(
  "max-h-(--available-height) origin-(--transform-origin) overflow-y-auto rounded-xl bg-overlay p-1 text-fg",
  "shadow-ui-overlay transition-[opacity,scale,translate]",
  "data-ending-style:opacity-0 sm:data-starting-style:scale-97 data-starting-style:opacity-0",
  "max-sm:max-h-[70dvh] max-sm:w-full! max-sm:sheet max-sm:p-2 max-sm:duration-base",
  "max-sm:data-ending-style:translate-y-full max-sm:data-starting-style:translate-y-full",
);

/** Over what the positioning wrote on the element itself. */
export const positionerClass = cn(
  "z-popup",
  "max-sm:fixed! max-sm:inset-x-0! max-sm:top-auto! max-sm:bottom-0! max-sm:transform-none!",
);

export const popupBackdropClass = cn(
  // While it fades, presses already go through to what lies below.
  "fixed inset-0 z-popup transition-opacity duration-base data-closed:pointer-events-none max-sm:bg-scrim",
  "data-ending-style:opacity-0 data-starting-style:opacity-0",
  // A press on the area that moves the window is one beside the popup, too.
  "[-webkit-app-region:no-drag]",
);

export const itemClass = cn(
  "flex min-h-(--row-height) items-center gap-2 rounded-lg px-2 py-1 text-sm wrap-anywhere select-none",
  "data-disabled:opacity-50 data-highlighted:bg-state-hover",
  "[&>.lucide:not([class*='size-'])]:size-4",
);

type MenuContentProps = PopupProps & {
  readonly side?: PositionerProps["side"];
  readonly align?: PositionerProps["align"];
  readonly anchor?: PositionerProps["anchor"];
  readonly container?: HTMLElement | undefined;
  /** Keeps the closed popup in the page, so that what it shows can load before it opens. */
  readonly keepMounted?: boolean;
};

export function MenuContent({
  side,
  align = "end",
  anchor,
  container,
  keepMounted = false,
  className,
  ...rest
}: MenuContentProps) {
  const focus = useMenuFocus();
  return (
    <Headless.Portal container={container} keepMounted={keepMounted}>
      <Headless.Backdrop className={popupBackdropClass} />
      <Headless.Positioner
        side={side}
        align={align}
        anchor={anchor}
        sideOffset={4}
        className={positionerClass}
      >
        <MenuContainerContext value={container}>
          <Headless.Popup
            {...(!keepMounted && focus)}
            className={cn(popupClass, "w-60", className)}
            {...rest}
          />
        </MenuContainerContext>
      </Headless.Positioner>
    </Headless.Portal>
  );
}

/** The content of a context menu: it opens where the pointer is. */
export function MenuPopup({ className, ...rest }: PopupProps) {
  const focus = useMenuFocus();
  return (
    <HeadlessContext.Portal>
      <HeadlessContext.Positioner sideOffset={4} className={positionerClass}>
        <HeadlessContext.Popup {...focus} className={cn(popupClass, "w-60", className)} {...rest} />
      </HeadlessContext.Positioner>
    </HeadlessContext.Portal>
  );
}

type MenuItemProps = Classed<ComponentProps<typeof Headless.Item>> & { readonly tone?: "danger" | undefined };

export function MenuItem({ tone, className, ...rest }: MenuItemProps) {
  return <Headless.Item className={cn(itemClass, tone && "text-danger-fg", className)} {...rest} />;
}

type MenuRadioItemProps = Classed<ComponentProps<typeof Headless.RadioItem>> & {
  readonly indicator?: "check" | "tile" | "poster";
  /** What a tile holds. */
  readonly icon?: ReactNode;
};

export function MenuRadioItem({
  indicator = "check",
  icon,
  className,
  children,
  ...rest
}: MenuRadioItemProps) {
  if (indicator === "poster") {
    return (
      <Headless.RadioItem
        className={cn(
          "grid justify-items-start gap-1 rounded-lg select-none data-disabled:opacity-40",
          className,
        )}
        {...rest}
      >
        {children}
      </Headless.RadioItem>
    );
  }
  return (
    <Headless.RadioItem
      className={cn(itemClass, indicator === "tile" && "group/tile gap-3 py-1.5", className)}
      {...rest}
    >
      {indicator === "tile" && (
        <span className="grid size-8 shrink-0 place-items-center rounded-lg bg-fill text-fg-secondary transition-colors group-data-checked/tile:bg-inverse group-data-checked/tile:text-fg-inverse">
          {icon}
        </span>
      )}
      {children}
      {indicator === "check" && (
        <Headless.RadioItemIndicator className="ms-auto ps-2">
          <CheckIcon size={iconSize.md} />
        </Headless.RadioItemIndicator>
      )}
    </Headless.RadioItem>
  );
}

interface MenuCheckboxItemProps {
  readonly checked: boolean;
  readonly onCheckedChange: (checked: boolean) => void;
  /** The menu stays open for more choices, unless this closes it. */
  readonly closeOnClick?: boolean;
  readonly className?: string;
  readonly children: ReactNode;
}

export function MenuCheckboxItem({
  checked,
  onCheckedChange,
  closeOnClick = false,
  className,
  children,
}: MenuCheckboxItemProps) {
  return (
    <Headless.CheckboxItem
      checked={checked}
      closeOnClick={closeOnClick}
      onCheckedChange={(next) => onCheckedChange(next)}
      className={cn(itemClass, className)}
    >
      {children}
      <Headless.CheckboxItemIndicator className="ms-auto ps-2">
        <CheckIcon size={iconSize.md} />
      </Headless.CheckboxItemIndicator>
    </Headless.CheckboxItem>
  );
}

type MenuIconItemProps = Omit<MenuItemProps, "tone"> & { readonly label: string };

export function MenuIconItem({ label, className, ...rest }: MenuIconItemProps) {
  return (
    <Headless.Item
      aria-label={label}
      title={label}
      className={cn(
        itemClass,
        "relative size-7 min-h-0 shrink-0 justify-center p-0 text-fg-secondary data-highlighted:text-fg",
        "data-highlighted:not-focus-visible:bg-transparent pointer-coarse:reach-2",
        className,
      )}
      {...rest}
    />
  );
}

/** One item and the icon items that belong to it, lit as one row. */
export function MenuSplitRow({ children }: { readonly children: ReactNode }) {
  return (
    <div className="flex items-center gap-0.5 rounded-lg has-data-highlighted:bg-state-hover *:first:min-w-0 *:first:flex-1 *:first:bg-transparent!">
      {children}
    </div>
  );
}

interface MenuSubmenuProps {
  readonly icon: ComponentType<{ readonly size?: number | string; readonly className?: string }>;
  readonly label: string;
  /** The current choice. */
  readonly value?: ReactNode;
  readonly children: ReactNode;
}

export function MenuSubmenu({ icon: Icon, label, value, children }: MenuSubmenuProps) {
  const container = useContext(MenuContainerContext);
  return (
    <Headless.SubmenuRoot>
      <Headless.SubmenuTrigger className={cn(itemClass, "data-popup-open:bg-state-hover")}>
        <Icon size={iconSize.md} />
        <span className="min-w-0 flex-1 truncate">{label}</span>
        {value !== undefined && <span className="text-fg-tertiary">{value}</span>}
        <ChevronRightIcon size={iconSize.md} className="text-fg-tertiary" />
      </Headless.SubmenuTrigger>
      <Headless.Portal container={container}>
        <Headless.Positioner sideOffset={4} alignOffset={-4} className={positionerClass}>
          <Headless.Popup ref={noteOpener} className={cn(popupClass, "w-52")}>
            {children}
          </Headless.Popup>
        </Headless.Positioner>
      </Headless.Portal>
    </Headless.SubmenuRoot>
  );
}

/** Above a group's first row; the popup's own first row needs no extra air. */
const headingClass =
  "mt-1 px-2 pt-2 pb-1 [[role=menu]>&:first-child,[role=menu]>:first-child>&:first-child]:mt-0";

/** Names the group it stands in. */
export function MenuGroupLabel({ children }: { readonly children: ReactNode }) {
  return (
    <Headless.GroupLabel className={cn("text-group-label", headingClass)}>{children}</Headless.GroupLabel>
  );
}

interface MenuCaptionProps {
  readonly title?: string;
  readonly children: ReactNode;
}

export function MenuCaption({ title, children }: MenuCaptionProps) {
  const isText = Children.toArray(children).every((child) => typeof child !== "object");
  return (
    <div title={title} className={cn("text-meta", headingClass, isText ? "truncate" : "*:truncate")}>
      {children}
    </div>
  );
}

export function MenuSeparator() {
  return <Headless.Separator className="-mx-1 my-1 h-px bg-line-subtle" />;
}
