/*
 * Renders the sidebar's Spaces: a heading and a column of entries, with a skeleton or an error
 * notice in their place while there is nothing to list. The parent hands the list and its load
 * state down, and each row looks up its own tasks, whether it is the current place and whether it
 * is busy. A row's link keeps the home panel's search and sets the Space in it. Choosing something
 * in a row's menu goes back up to the list, which opens the shared shell dialog for that Space.
 */
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useUserId } from "~/pages/base/people.ts";
import { sharedWithNames } from "~/pages/threads/data/space-people.ts";
import type { SpaceList as Spaces } from "~/pages/threads/data/spaces.ts";
import type { HomePanelSearch } from "~/pages/threads/tabs/home-search.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { useShellDialog } from "../shell-dialogs.tsx";
import { useCurrentPlace, useIsPlaceBusy, useSpaceTasks } from "../sidebar-tasks.ts";
import { type SpaceDialogSection, SpaceOptionsMenu } from "../spaces/space-options-menu.tsx";
import { type BotPicture, SidebarEntry } from "./sidebar-entry.tsx";
import { TaskSidebarList } from "./task-sidebar-item.tsx";

interface SpaceListProps {
  readonly workspaceId: string;
  /**
   * Carries the load state beside the list. The skeleton and the error notice both need an empty
   * list, so a reload that fails leaves rows that are already there in view.
   */
  readonly spaces: Spaces;
  readonly bot: BotPicture;
  readonly panel: HomePanelSearch;
}

/** The person's Spaces, with what the bot is doing in each. */
export function SpaceList({ workspaceId, spaces, bot, panel }: SpaceListProps) {
  const open = useShellDialog();
  return (
    <>
      {spaces.list.length > 0 && <h2 className="px-2 pt-4 pb-1 text-group-label">Spaces</h2>}
      <nav aria-label="Spaces" className="flex flex-col gap-px">
        {spaces.list.map((space, index) => (
          <SpaceSidebarItem
            key={space.id}
            workspaceId={workspaceId}
            space={space}
            number={index + 2}
            bot={bot}
            panel={panel}
            onOptions={(section) => open({ space, section })}
          />
        ))}
      </nav>
      {spaces.pending && spaces.list.length === 0 && (
        <Skeleton label="Loading your Spaces" className="pt-4">
          <SkeletonRows count={3} />
        </Skeleton>
      )}
      {spaces.failed && spaces.list.length === 0 && (
        <ErrorNotice className="px-2 pt-3" retry={spaces.retry} retrying={spaces.retrying}>
          Your Spaces couldn’t be loaded.
        </ErrorNotice>
      )}
    </>
  );
}

interface SpaceSidebarItemProps {
  readonly workspaceId: string;
  readonly space: Space;
  /**
   * Counts from two: the first Space in the list gets 2, the third gets 4.
   */
  readonly number: number;
  readonly bot: BotPicture;
  readonly panel: HomePanelSearch;
  /**
   * Gets the section alone; the list adds the Space before it opens the dialog.
   */
  readonly onOptions: (section: SpaceDialogSection) => void;
}

function SpaceSidebarItem({ workspaceId, space, number, bot, panel, onOptions }: SpaceSidebarItemProps) {
  // Read once and used twice, to decide whether the entry is live and to fill the task list below
  // it.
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
        action={<SpaceOptionsMenu space={space} onOpen={onOptions} />}
      />
      <TaskSidebarList owner={space.name} items={tasks} />
    </div>
  );
}
