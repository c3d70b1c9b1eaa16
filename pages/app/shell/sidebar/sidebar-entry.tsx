import { Link } from "@tanstack/react-router";
import type { ReactNode, Ref } from "react";
import { useModifierHeld } from "~/pages/base/shortcuts/modifier-held.ts";
import { BotAvatar } from "~/pages/settings/bot/bot-avatar.tsx";
import type { HomePanelSearch } from "~/pages/threads/tabs/home-search.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { iconSize, PeopleIcon } from "~/pages/ui/icons.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { GoHint } from "./go-hint.tsx";

export interface BotPicture {
  readonly image: string;
  readonly avatar: string;
}

interface SidebarEntryProps {
  readonly name: string;
  /** Who else takes part. */
  readonly sharedWith?: string;
  readonly number: number;
  readonly search: HomePanelSearch & { readonly space?: string };
  readonly isCurrent: boolean;
  readonly isLive: boolean;
  readonly bot: BotPicture;
  readonly linkRef?: Ref<HTMLAnchorElement>;
  /** What can be done with it, at its end. */
  readonly action: ReactNode;
}

/** A conversation in the full sidebar. */
export function SidebarEntry({
  name,
  sharedWith = "",
  number,
  search,
  isCurrent,
  isLive,
  bot,
  linkRef,
  action,
}: SidebarEntryProps) {
  const areNumbersShown = useModifierHeld();
  return (
    <div className="group/entry relative">
      <Link
        ref={linkRef}
        to="/"
        search={search}
        activeOptions={{ exact: true }}
        aria-current={isCurrent ? "page" : undefined}
        aria-label={sharedWith ? `${name}, shared with ${sharedWith}` : name}
        className={cn(listRowVariants(), "min-h-11 gap-2 py-1 pe-1.5 pointer-coarse:min-h-12")}
      >
        <BotAvatar
          still={bot.image}
          avatar={bot.avatar}
          live={isLive}
          className="size-7 rounded-full bg-fill-strong"
        />
        <span
          className={cn(
            "min-w-0 flex-1",
            !areNumbersShown &&
              "group-focus-within/entry:pe-8 group-hover/entry:pe-8 group-has-data-popup-open/entry:pe-8 pointer-coarse:pe-10",
          )}
        >
          <span title={name} className="block truncate text-row-title">
            {name}
          </span>
          {sharedWith && (
            <span title={sharedWith} className="flex items-center gap-1 text-meta">
              <PeopleIcon size={iconSize.xs} />
              <span className="truncate">{sharedWith}</span>
            </span>
          )}
        </span>
        <GoHint number={number} />
      </Link>
      <span
        className={cn(
          "absolute end-1.5 top-1/2 flex -translate-y-1/2 transition-opacity",
          // It stays in the page, as it may have the focus, or an open menu.
          areNumbersShown
            ? "pointer-events-none opacity-0"
            : cn(
                "pointer-fine:opacity-0 pointer-fine:group-hover/entry:opacity-100",
                "pointer-fine:has-focus-visible:opacity-100 pointer-fine:has-data-popup-open:opacity-100",
              ),
        )}
      >
        {action}
      </span>
    </div>
  );
}
