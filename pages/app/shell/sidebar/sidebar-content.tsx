import { useNavigate } from "@tanstack/react-router";
import { useRef } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { useUserId } from "~/pages/base/people.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useSpaces } from "~/pages/conversation/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/conversation/screens/home-panel-search.ts";
import type { HomePanelSearch } from "~/pages/conversation/screens/home-search.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { InfoIcon } from "~/pages/ui/icons.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { type BotPicture, SidebarEntry } from "./sidebar-entry.tsx";
import { SidebarRail } from "./sidebar-rail.tsx";
import {
  mainPlace,
  useCurrentPlace,
  useIsPlaceBusy,
  useMainChatTasks,
  useSpaceTasks,
} from "./sidebar-tasks.ts";
import { sharedWithNames } from "../spaces/space-people.ts";
import { TaskSidebarList } from "./task-sidebar-item.tsx";

interface SidebarContentProps {
  readonly workspaceId: string;
  readonly compact?: boolean;
  /** Tells about the bot. */
  readonly onAbout: () => void;
  readonly onNavigate?: () => void;
}

/** The person's conversations, and what the bot is doing in each. */
export function SidebarContent({ workspaceId, compact = false, onAbout, onNavigate }: SidebarContentProps) {
  const bot = useBotIdentity();
  const spaces = useSpaces(workspaceId);
  const panel = useHomePanelSearch();
  useGoCommand(spaces.list, panel, onNavigate);

  if (compact)
    return (
      <SidebarRail
        workspaceId={workspaceId}
        botName={bot.name}
        bot={bot}
        spaces={spaces.list}
        panel={panel}
        onNavigate={onNavigate}
      />
    );
  return (
    <div className="flex min-h-full flex-col gap-px">
      <BotEntry workspaceId={workspaceId} panel={panel} onAbout={onAbout} onNavigate={onNavigate} />
      {spaces.list.length > 0 && <h2 className="px-2 pt-4 pb-1 text-group-label">Spaces</h2>}
      {spaces.failed ? (
        <ErrorNotice className="px-2 pt-4" retry={spaces.retry}>
          Your Spaces couldn’t be loaded.
        </ErrorNotice>
      ) : (
        spaces.pending &&
        spaces.list.length === 0 && (
          <Skeleton label="Loading your Spaces" className="pt-4">
            <SkeletonRows count={3} />
          </Skeleton>
        )
      )}
      <nav aria-label="Spaces" className="flex flex-col gap-px">
        {spaces.list.map((space, index) => (
          <SpaceSidebarItem
            key={space.id}
            workspaceId={workspaceId}
            space={space}
            number={index + 2}
            bot={bot}
            panel={panel}
            onNavigate={onNavigate}
          />
        ))}
      </nav>
    </div>
  );
}

/** Mod and a digit: 1 is the bot, the Spaces follow. */
function useGoCommand(
  spaces: readonly Space[],
  panel: HomePanelSearch,
  onNavigate: (() => void) | undefined,
): void {
  const navigate = useNavigate();
  useShortcuts("app", undefined, {
    "app.go": {
      when: (_event, combo) => Number(combo.at(-1)) <= spaces.length + 1,
      run(_event, combo) {
        const space = spaces[Number(combo.at(-1)) - 2];
        void navigate({ to: "/", search: { ...panel, ...(space && { space: space.id }) } });
        onNavigate?.();
      },
    },
  });
}

interface BotEntryProps {
  readonly workspaceId: string;
  readonly panel: HomePanelSearch;
  readonly onAbout: () => void;
  readonly onNavigate: (() => void) | undefined;
}

function BotEntry({ workspaceId, panel, onAbout, onNavigate }: BotEntryProps) {
  const bot = useBotIdentity();
  const link = useRef<HTMLAnchorElement>(null);
  const tasks = useMainChatTasks(workspaceId);
  const isCurrent = useCurrentPlace() === mainPlace;
  const isLive = useIsPlaceBusy(workspaceId, mainPlace, tasks);
  return (
    <>
      <SidebarEntry
        linkRef={link}
        name={bot.name}
        number={1}
        search={panel}
        isCurrent={isCurrent}
        isLive={isLive}
        bot={bot}
        onNavigate={onNavigate}
        action={
          <IconButton
            label={`About ${bot.name}`}
            variant="bare"
            size="xs"
            disabled={!bot.workspace}
            onClick={onAbout}
          >
            <InfoIcon />
          </IconButton>
        }
      />
      <TaskSidebarList owner={bot.name} items={tasks} onNavigate={onNavigate} />
    </>
  );
}

interface SpaceSidebarItemProps {
  readonly workspaceId: string;
  readonly space: Space;
  readonly number: number;
  readonly bot: BotPicture;
  readonly panel: HomePanelSearch;
  readonly onNavigate: (() => void) | undefined;
}

function SpaceSidebarItem({ workspaceId, space, number, bot, panel, onNavigate }: SpaceSidebarItemProps) {
  const tasks = useSpaceTasks(workspaceId, space.id);
  const isCurrent = useCurrentPlace() === space.id;
  const isLive = useIsPlaceBusy(workspaceId, space.id, tasks);
  const userId = useUserId();
  return (
    <div>
      <SidebarEntry
        name={space.name}
        sharedWith={sharedWithNames(space, userId)}
        number={number}
        search={{ ...panel, space: space.id }}
        isCurrent={isCurrent}
        isLive={isLive}
        bot={bot}
        onNavigate={onNavigate}
        action={null}
      />
      <TaskSidebarList owner={space.name} items={tasks} onNavigate={onNavigate} />
    </div>
  );
}
