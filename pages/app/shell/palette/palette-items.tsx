import { useNavigate } from "@tanstack/react-router";
import { type ReactNode, useMemo } from "react";
import { searchKey } from "~/packages/agreed/search-key.ts";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { useUserId } from "~/pages/base/people.ts";
import { BotAvatar } from "~/pages/settings/bot/bot-avatar.tsx";
import { sharedWithNames } from "~/pages/threads/data/space-people.ts";
import { useSpaces } from "~/pages/threads/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/threads/tabs/home-panel-search.ts";
import { useThreads } from "~/pages/threads/threads.ts";
import { taskNouns } from "~/pages/threads/words/task-nouns.ts";
import { AddIcon, ChatIcon, iconSize, SettingsIcon } from "~/pages/ui/icons.tsx";

export interface SearchPaletteItem {
  readonly id: string;
  readonly label: string;
  readonly detail?: string;
  readonly icon: ReactNode;
  readonly go: () => void;
}

/** Every place that a person can go to from the palette, in its order. */
export function usePaletteItems(
  workspaceId: string,
  onNewSpace: (() => void) | undefined,
): readonly SearchPaletteItem[] {
  const navigate = useNavigate();
  const { name, image } = useBotIdentity();
  const userId = useUserId();
  const { list: spaces } = useSpaces(workspaceId);
  const { threads } = useThreads(workspaceId);
  const panel = useHomePanelSearch();
  return useMemo(() => {
    const bot = <BotAvatar still={image} className="size-6 rounded-full bg-fill-strong" />;
    const goHome = (space?: string) => () =>
      void navigate({ to: "/", search: { ...panel, ...(space && { space }) } });
    return [
      { id: "main", label: name, detail: "Your bot", icon: bot, go: goHome() },
      ...spaces.map((space) => ({
        id: `space:${space.id}`,
        label: space.name,
        detail: spaceDetail(space, userId),
        icon: bot,
        go: goHome(space.id),
      })),
      ...listedTasks(threads, spaces).map(({ session, detail }) => ({
        id: `task:${session.id}`,
        label: session.title,
        detail,
        icon: <ChatIcon size={iconSize.md} />,
        go: () => void navigate({ to: "/sessions/$sessionId", params: { sessionId: session.id } }),
      })),
      ...(onNewSpace
        ? [{ id: "new-space", label: "New Space", icon: <AddIcon size={iconSize.md} />, go: onNewSpace }]
        : []),
      {
        id: "settings",
        label: "Settings",
        detail: "Account, organization and billing",
        icon: <SettingsIcon size={iconSize.md} />,
        go: () => void navigate({ to: "/settings/account" }),
      },
    ];
  }, [navigate, name, image, userId, spaces, threads, panel, onNewSpace]);
}

function spaceDetail(space: Space, userId: string): string {
  const names = sharedWithNames(space, userId);
  return names ? `Space · shared with ${names}` : "Space";
}

/** Tasks with a title, except those of a Space that the person is no longer in. */
export function listedTasks(
  sessions: readonly Session[],
  spaces: readonly Pick<Space, "id" | "name">[],
): readonly { readonly session: Session; readonly detail: string }[] {
  const spaceNames = new Map(spaces.map(({ id, name }) => [id, name]));
  return sessions.flatMap((session) => {
    if (session.main || !session.title) return [];
    if (!session.spaceId) return [{ session, detail: taskNouns.One }];
    const space = spaceNames.get(session.spaceId);
    return space === undefined ? [] : [{ session, detail: `${taskNouns.One} · ${space}` }];
  });
}

/** The items whose words contain the query. */
export function filterPaletteItems<Item extends Pick<SearchPaletteItem, "label" | "detail">>(
  items: readonly Item[],
  query: string,
): readonly Item[] {
  const sought = searchKey(query.trim());
  if (!sought) return items;
  return items.filter(({ label, detail = "" }) => searchKey(`${label} ${detail}`).includes(sought));
}
