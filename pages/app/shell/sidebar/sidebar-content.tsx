import { useNavigate } from "@tanstack/react-router";
import { type RefObject, useRef } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useSpaces } from "~/pages/conversation/live/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/conversation/live/tabs/home-panel-search.ts";
import type { HomePanelSearch } from "~/pages/conversation/live/tabs/home-search.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { InfoIcon } from "~/pages/ui/icons.tsx";
import { DebugMenu } from "../status/debug-menu.tsx";
import { SidebarEntry } from "./sidebar-entry.tsx";
import { SidebarRail } from "./sidebar-rail.tsx";
import { mainPlace, useCurrentPlace, useIsPlaceBusy, useMainChatTasks } from "../sidebar-tasks.ts";
import { SpaceList } from "./space-list.tsx";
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
  const botLink = useRef<HTMLAnchorElement>(null);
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
      <BotEntry
        link={botLink}
        workspaceId={workspaceId}
        panel={panel}
        onAbout={onAbout}
        onNavigate={onNavigate}
      />
      <SpaceList
        workspaceId={workspaceId}
        spaces={spaces}
        bot={bot}
        panel={panel}
        home={botLink}
        onNavigate={onNavigate}
      />
      <DebugMenu />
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
  readonly link: RefObject<HTMLAnchorElement | null>;
  readonly workspaceId: string;
  readonly panel: HomePanelSearch;
  readonly onAbout: () => void;
  readonly onNavigate: (() => void) | undefined;
}

function BotEntry({ link, workspaceId, panel, onAbout, onNavigate }: BotEntryProps) {
  const bot = useBotIdentity();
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
