/*
 * Draws the navigation cards for products and audiences. ProductNavCard and AudienceNavCard each
 * prepare a picture, a name and a line, and hand them to NavCard, which decides between a menu
 * item and a plain button. Either way the element rendered is a router Link, so the look and the
 * target stay the same in the header's menus and in the sheet.
 */
import { Link, type LinkProps } from "@tanstack/react-router";
import { type ReactNode, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { iconSize, NextIcon } from "~/pages/ui/icons.tsx";
import { MenuItem } from "~/pages/ui/menu.tsx";
import { audiencePictures } from "../audience-pictures.ts";
import type { siteAudiences } from "../site-audiences.ts";
import type { SiteMenuItem } from "./navigation.ts";

/** Both kinds of card, in a menu and elsewhere. */
const navCardClass = cn(
  "flex min-h-24 w-full items-center justify-start gap-4 rounded-2xl bg-fill p-4 text-start whitespace-normal",
  "transition-[translate,box-shadow,background-color] duration-base aria-[current=page]:text-accent-fg",
  "over:-translate-y-0.5 over:bg-card over:shadow-ui-raised",
  "focus-visible:-translate-y-0.5 focus-visible:bg-card focus-visible:shadow-ui-raised",
  "data-highlighted:-translate-y-0.5 data-highlighted:bg-card data-highlighted:shadow-ui-raised",
  "motion-reduce:translate-y-0!",
);

interface CardUse {
  /** Whether the card is an item of a menu, which then moves between the cards by key. */
  readonly menu?: boolean;
  /**
   * Called on a click on a card outside a menu; the menu variant doesn't use it.
   */
  readonly onNavigate?: () => void;
}

interface ProductNavCardProps extends CardUse {
  readonly item: SiteMenuItem;
}

export function ProductNavCard({ item, ...use }: ProductNavCardProps) {
  const { label, description, to, icon: Icon } = item;
  const picture = (
    <span className="grid size-12 shrink-0 place-items-center rounded-xl bg-canvas">
      <Icon size={iconSize.lg} />
    </span>
  );
  return <NavCard to={to} picture={picture} name={label} line={description} {...use} />;
}

type Audience = keyof typeof siteAudiences;

interface AudienceNavCardProps extends CardUse {
  /**
   * Derived from the siteAudiences object, so an entry added there is accepted here without a
   * change to this type.
   */
  readonly audience: (typeof siteAudiences)[Audience];
}

/** Its picture comes alive while it is pointed at. */
export function AudienceNavCard({ audience, ...use }: AudienceNavCardProps) {
  const [isHovered, setHovered] = useState(false);
  // Kept apart from hovering, so the picture goes on moving for a focused card after the pointer
  // has left it.
  const [isFocused, setFocused] = useState(false);
  // Set on an image error, after which the still image is shown for as long as the card is
  // mounted. Should that one fail too, setting true again changes nothing, so there is no loop.
  const [hasFailed, setFailed] = useState(false);
  const isStill = useMediaQuery("(prefers-reduced-motion: reduce)", true) || hasFailed;
  // Looked up by the audience's path, so each path needs its entry in audiencePictures.
  const { image, animation } = audiencePictures[audience.to];
  const picture = (
    <img
      src={(isHovered || isFocused) && !isStill ? animation : image}
      alt=""
      width={48}
      height={48}
      className="size-12 shrink-0 object-contain"
      onError={() => setFailed(true)}
    />
  );
  // The wrapper listens for pointer and focus without a box of its own, so the card remains the
  // grid's item. React's focus and blur events bubble, so those of the link inside arrive here.
  return (
    <span
      className="contents"
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
    >
      <NavCard to={audience.to} picture={picture} name={audience.name} line={audience.tagline} {...use} />
    </span>
  );
}

interface NavCardProps extends CardUse {
  readonly to: LinkProps["to"];
  readonly picture: ReactNode;
  readonly name: string;
  readonly line: string;
}

function NavCard({ to, picture, name, line, menu = false, onNavigate }: NavCardProps) {
  const content = (
    <>
      {picture}
      <span className="min-w-0 flex-1">
        <span className="block text-xl font-medium">{name}</span>
        <span className="block text-sm font-normal text-fg-secondary">{line}</span>
      </span>
      <NextIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
    </>
  );
  // MenuItem takes part in the menu's keyboard handling, and the data-highlighted classes of the
  // card show where it stands.
  if (menu)
    return (
      <MenuItem render={<Link to={to} />} className={navCardClass}>
        {content}
      </MenuItem>
    );
  // The conditional spread leaves onClick out altogether when no callback was given.
  return (
    <Button
      variant="ghost"
      size="multiline"
      className={navCardClass}
      {...(onNavigate && { onClick: onNavigate })}
      render={<Link to={to} />}
    >
      {content}
    </Button>
  );
}
