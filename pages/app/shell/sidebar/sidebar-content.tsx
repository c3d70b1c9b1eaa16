import type { RefObject } from "react";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { useSpaces } from "~/pages/threads/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/threads/tabs/home-panel-search.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { InfoIcon } from "~/pages/ui/icons.tsx";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { useShellDialog } from "../shell-dialogs.tsx";
import { mainPlace, useCurrentPlace, useIsPlaceBusy, useMainChatTasks } from "../sidebar-tasks.ts";
import { SidebarEntry } from "./sidebar-entry.tsx";
import { SidebarRail } from "./sidebar-rail.tsx";
import { SpaceList } from "./space-list.tsx";
import { TaskSidebarList } from "./task-sidebar-item.tsx";

/** Only for whoever may switch features. */
const DebugMenu = loadedLater(async () => (await import("../status/debug-menu.tsx")).DebugMenu);

interface SidebarContentProps {
  readonly workspaceId: string;
  readonly compact?: boolean;
  /** Is given the link to the bot's chat. */
  readonly botEntry: RefObject<HTMLAnchorElement | null>;
}

/** The person's conversations, and what the bot is doing in each. */
export function SidebarContent({ workspaceId, compact = false, botEntry }: SidebarContentProps) {
  const bot = useBotIdentity();
  const spaces = useSpaces(workspaceId);
  const panel = useHomePanelSearch();
  if (compact)
    return (
      <SidebarRail
        workspaceId={workspaceId}
        botName={bot.name}
        bot={bot}
        spaces={spaces.list}
        panel={panel}
        botEntry={botEntry}
      />
    );
  return (
    <div className="flex min-h-full flex-col gap-px">
      <BotEntry link={botEntry} workspaceId={workspaceId} />
      <SpaceList workspaceId={workspaceId} spaces={spaces} bot={bot} panel={panel} />
      <DebugMenu />
    </div>
  );
}

interface BotEntryProps {
  readonly link: RefObject<HTMLAnchorElement | null>;
  readonly workspaceId: string;
}

function BotEntry({ link, workspaceId }: BotEntryProps) {
  const open = useShellDialog();
  const bot = useBotIdentity();
  const panel = useHomePanelSearch();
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
        action={
          <IconButton
            label={`About ${bot.name}`}
            variant="bare"
            size="xs"
            disabled={!bot.workspace}
            onClick={() => open("about")}
          >
            <InfoIcon />
          </IconButton>
        }
      />
      <TaskSidebarList owner={bot.name} items={tasks} />
    </>
  );
}
