import { Link } from "@tanstack/react-router";
import type { Ref } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { BotAvatar } from "~/pages/settings/bot/bot-avatar.tsx";
import type { HomePanelSearch } from "~/pages/threads/tabs/home-search.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import {
  mainPlace,
  type TaskItem,
  useCurrentPlace,
  useIsPlaceBusy,
  useMainChatTasks,
  useSpaceTasks,
} from "../sidebar-tasks.ts";
import { GoHint } from "./go-hint.tsx";
import type { BotPicture } from "./sidebar-entry.tsx";

interface SidebarRailProps {
  readonly workspaceId: string;
  readonly botName: string;
  readonly bot: BotPicture;
  readonly spaces: readonly Space[];
  readonly panel: HomePanelSearch;
  readonly botEntry: Ref<HTMLAnchorElement>;
}

/** The compact sidebar: every conversation as a picture. */
export function SidebarRail(props: SidebarRailProps) {
  const { workspaceId, botName, bot, spaces, panel, botEntry } = props;
  const tasks = useMainChatTasks(workspaceId);
  const shared = { workspaceId, bot };
  return (
    <nav aria-label="Conversations" className="flex flex-col items-center gap-2 py-1">
      <SidebarRailItem
        {...shared}
        link={botEntry}
        label={botName}
        number={1}
        place={mainPlace}
        tasks={tasks}
        search={panel}
        isPlain
      />
      {spaces.map((space, index) => (
        <CompactSpaceItem
          key={space.id}
          {...shared}
          space={space}
          number={index + 2}
          search={{ ...panel, space: space.id }}
        />
      ))}
    </nav>
  );
}

type CompactSpaceItemProps = Omit<SidebarRailItemProps, "label" | "place" | "tasks"> & {
  readonly space: Space;
};

function CompactSpaceItem({ space, ...rest }: CompactSpaceItemProps) {
  const tasks = useSpaceTasks(rest.workspaceId, space.id);
  return <SidebarRailItem {...rest} label={space.name} place={space.id} tasks={tasks} />;
}

interface SidebarRailItemProps {
  readonly link?: Ref<HTMLAnchorElement>;
  readonly workspaceId: string;
  readonly label: string;
  readonly number: number;
  readonly place: string;
  readonly tasks: readonly TaskItem[];
  readonly search: HomePanelSearch & { readonly space?: string };
  readonly bot: BotPicture;
  /** Without a background while it is current. */
  readonly isPlain?: boolean;
}

function SidebarRailItem({
  link,
  workspaceId,
  label,
  number,
  place,
  tasks,
  search,
  bot,
  isPlain = false,
}: SidebarRailItemProps) {
  const isCurrent = useCurrentPlace() === place;
  const isLive = useIsPlaceBusy(workspaceId, place, tasks);
  const needsPerson = tasks.some(({ state }) => state === "needs");
  return (
    <Tooltip label={label} side="right">
      <Link
        ref={link}
        to="/"
        search={search}
        activeOptions={{ exact: true }}
        aria-current={isCurrent ? "page" : undefined}
        aria-label={needsPerson ? `${label}, needs you` : label}
        className={cn(
          "relative grid size-12 place-items-center rounded-xl transition-colors over:bg-state-hover",
          isCurrent && !isPlain && "bg-state-selected",
        )}
      >
        <BotAvatar
          still={bot.image}
          avatar={bot.avatar}
          live={isLive}
          className="size-9 rounded-full bg-fill-strong"
        />
        {needsPerson && (
          <span className="absolute end-1 top-1 size-2.5 rounded-full bg-warning ring-2 ring-sidebar" />
        )}
        <GoHint number={number} className="absolute -end-1 bottom-0 bg-raised shadow-ui-edge" />
      </Link>
    </Tooltip>
  );
}
