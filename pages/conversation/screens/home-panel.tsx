import { useNavigate } from "@tanstack/react-router";
import { type ReactNode, useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import { AgentPagePanelContext } from "../live/tabs/panel-context.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { parentPath } from "~/pages/files/client/path-names.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { FinderPage } from "~/pages/files/finder/finder-page.tsx";
import { mineId } from "~/pages/files/client/places.ts";
import { FileTabsPanel } from "~/pages/files/workbench/file-tabs-panel.tsx";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import { ToastAnchor } from "~/pages/ui/toast.tsx";
import { usePersonalRepository } from "../live/data/personal-repository.ts";
import { useSpaces } from "../live/data/spaces.ts";
import { HomePanelContext } from "./home-panel-context.ts";
import { withFinder } from "../live/tabs/home-panel-changes.ts";
import {
  filesPaneKey,
  type HomePanelSearch,
  repoPathKey,
  type ResultsPick,
} from "../live/tabs/home-search.ts";
import { RememberHomeView } from "../live/tabs/home-view.ts";
import { useAgentPageTab } from "./use-agent-page-tab.tsx";
import { useChatId } from "./use-chat-id.ts";
import { useOpenPiece } from "./use-open-piece.ts";
import { useMainPanel } from "./use-main-panel.ts";
import { useResultsTab } from "./use-results-tab.tsx";
import { useSpacePanel } from "./use-space-panel.ts";

interface HomePanelProps {
  readonly workspaceId: string;
  readonly spaceId: string | undefined;
  /** The chat. */
  readonly children: ReactNode;
}

/** A chat, with its files in a panel beside it or over it. */
export function HomePanel({ workspaceId, spaceId, children }: HomePanelProps) {
  const main = useMainPanel(workspaceId);
  const inSpace = useSpacePanel(spaceId ?? "");
  const personal = usePersonalRepository(workspaceId);
  const spaces = useSpaces(workspaceId);
  const space = spaces.list.find(({ id }) => id === spaceId);
  const isNarrow = useNarrowLayout();
  const panel = spaceId === undefined ? main.panel : inSpace;
  const { tabs, active, browsed, actions } = panel;
  const isOpen =
    workspaceId !== "" && main.isOpen && (spaceId === undefined ? tabs.length > 0 : space !== undefined);
  // Once closed, it stays until it has slid out.
  const [isDrawn, setDrawn] = useState(isOpen);
  if (isOpen && !isDrawn) setDrawn(true);
  const isCovering = isOpen && (isNarrow || main.isWide);

  const { frame } = main;
  const isSpace = spaceId !== undefined;
  const toggle = () => {
    if (isOpen) frame.collapse();
    else if (isSpace) frame.show();
    else frame.open();
  };
  useShortcuts("app", undefined, { "app.panel": { when: () => workspaceId !== "", run: toggle } });
  const repositoryId = space?.repositoryId;
  const openers = useMemo(
    () => ({
      openFile: (path: string): void => {
        actions.openFile(repoPathKey(normalizeWorkspacePath(path), repositoryId));
        if (isSpace) frame.show();
      },
      openFolder(path: string): void {
        const file = normalizeWorkspacePath(path);
        actions.openFolder({ project: mineId, folder: parentPath(file), file });
        if (isSpace) frame.show();
      },
    }),
    [actions, frame, isSpace, repositoryId],
  );
  const covers = useRef(false);
  useLayoutEffect(() => {
    covers.current = isNarrow && isOpen;
  });
  const uncover = useCallback(() => {
    if (covers.current) frame.collapse();
  }, [frame]);
  const openTab = useCallback(
    (key: string, pick?: ResultsPick) => {
      actions.openFile(key, pick);
      if (isSpace) frame.show(pick);
    },
    [actions, frame, isSpace],
  );
  const { openFile } = openers;
  const chatId = useChatId(workspaceId, spaceId);
  const pages = useAgentPageTab({
    workspaceId,
    chatId,
    active: isOpen ? active : "",
    repositoryId,
    openTab,
    openFile,
  });
  const close = (key: string) => {
    actions.close(key);
    if (isSpace && tabs.length === 1) frame.collapse();
  };
  const results = useResultsTab({
    workspaceId,
    active: isOpen ? active : "",
    repositoryId: repositoryId ?? personal.id,
    openTab,
    closeTab: close,
    openFile,
    isWide: main.isWide,
    onExpand: isNarrow ? undefined : () => frame.setWide(!main.isWide),
    onBack: isNarrow ? frame.collapse : main.isWide ? () => frame.setWide(false) : undefined,
  });
  const controls = { isOpen, isCovering, toggle, uncover, ...openers, openResult: results.openResult };
  const navigate = useNavigate();
  const openFolder = (step: Parameters<typeof actions.openFolder>[0]) => {
    if (!isSpace || step.project === undefined || step.project === spaceId) {
      actions.openFolder(step);
      return;
    }
    // The folder is in no place of this Space, so the way leads out of it.
    const search = (before: HomePanelSearch) => ({
      ...before,
      ...withFinder(before, step),
      space: undefined,
    });
    void navigate({ to: "/", search, resetScroll: false });
  };
  const openPiece = useOpenPiece({ workspaceId, chatId, repositoryId, openFile: actions.openFile });
  const browser = useMemo(
    () =>
      tabs.includes(filesPaneKey) && (
        <FinderPage
          browsed={browsed}
          onBrowse={actions.browse}
          scoped={isSpace}
          onOpenFile={openPiece}
          onRenameFiles={actions.renameFiles}
        />
      ),
    [tabs, browsed, actions, isSpace, openPiece],
  );
  return (
    <HomePanelContext value={controls}>
      <RememberHomeView workspaceId={workspaceId} restoring={main.isRestoring} />
      <AgentPagePanelContext value={pages.panel}>
        <div className="relative flex h-full overflow-hidden">
          <main inert={isCovering} className="min-w-0 flex-1">
            {children}
          </main>
          {isDrawn && (
            <FileTabsPanel
              workspaceId={workspaceId}
              repositoryId={personal.id}
              tabs={tabs}
              active={active}
              onSelect={actions.select}
              onClose={close}
              onReorder={actions.reorder}
              wide={isNarrow || main.isWide}
              onWide={isNarrow ? undefined : frame.setWide}
              onCollapse={frame.collapse}
              leaving={!isOpen}
              onLeft={() => setDrawn(false)}
              browser={browser}
              pane={pages.pane ?? results.pane}
              files={{
                onOpen: actions.openFile,
                onRename: actions.renameFiles,
                hasPlaces: !isSpace,
                onOpenFolder: openFolder,
              }}
            />
          )}
          {isCovering && <ToastAnchor at="panel" />}
        </div>
      </AgentPagePanelContext>
    </HomePanelContext>
  );
}
