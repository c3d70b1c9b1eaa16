import {
  type ReactNode,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { MotionPane } from "~/pages/agent-pages/motion/motion-pane.tsx";
import { AgentPagePane } from "~/pages/agent-pages/panel/agent-page-pane.tsx";
import { focusPageCard } from "~/pages/agent-pages/panel/page-place.ts";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { FinderPage } from "~/pages/files/finder/finder-page.tsx";
import { FileTabsPanel } from "~/pages/files/workbench/file-tabs-panel.tsx";
import { IdeasGallery } from "~/pages/files/workbench/ideas-gallery.tsx";
import { ScheduledList } from "~/pages/files/workbench/scheduled-list.tsx";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import { ToastAnchor } from "~/pages/ui/toast.tsx";
import { signalOpenedPath } from "~/pages/viewers/players/opened-path.ts";
import { TaskResultsPanel } from "~/pages/viewers/results/task-results-panel.tsx";
import { useRepository } from "../live/data/repository-scope.tsx";
import { parseRepoPathKey, withBrowseDefaults } from "../live/tabs/home-search.ts";
import { MessageFilesContext } from "../live/tabs/message-files-context.ts";
import { type AgentPagePanel, AgentPagePanelContext } from "../live/tabs/panel-context.ts";
import {
  type ChatFiles,
  madeBy,
  openFinder,
  openingOf,
  type PanelChange,
  parseTab,
  type ResultPick,
  showInFinder,
  type SidePanel as Panel,
  type Tab,
  tabKey,
} from "../live/tabs/side-panel.ts";
import type { PanelKeeper } from "./kept-panel.ts";
import { useShowingChat } from "./showing-chat.ts";
import { SidePanelContext } from "./side-panel-context.ts";

interface SidePanelProps {
  readonly workspaceId: string;
  /** The chat or the task beside it; empty until that is known. */
  readonly chatId: string;
  /** Holds the files of the chat. */
  readonly repositoryId: string;
  /** Holds the files whose tabs name no repository. */
  readonly ownRepositoryId: string;
  readonly keeper: PanelKeeper;
  /** False while there is nothing that the panel could show. */
  readonly isAvailable?: boolean;
  /** The places to which the Finder leads; absent where there is none. */
  readonly finder?: "all" | "space";
  /** What the names in the chat may stand for, now. */
  readonly findFiles: () => ChatFiles;
  /** The chat. */
  readonly children: ReactNode;
}

/** A chat, with a panel beside it or over it for all that can be opened from there. */
export function SidePanel(props: SidePanelProps) {
  const { workspaceId, chatId, keeper, isAvailable = true, finder, children } = props;
  const { panel, change } = keeper;
  const isOpen = isAvailable && panel.isOpen;
  const isNarrow = useNarrowLayout();
  const isCovering = isOpen && (isNarrow || panel.isWide);
  useShowingChat(isCovering ? "" : chatId);
  // Once closed, it keeps what it showed until it has slid out.
  const [drawn, setDrawn] = useState(isOpen ? panel : undefined);
  if (isOpen && drawn !== panel) setDrawn(panel);
  const chat = useRef<HTMLElement>(null);
  const opener = useRef<HTMLElement>(undefined);
  const open = useCallback(
    (step: PanelChange, from = document.activeElement): void => {
      if (from instanceof HTMLElement && chat.current?.contains(from)) opener.current = from;
      change(step);
    },
    [change],
  );
  useReturnToChat(isOpen ? panel.active : undefined, chat, opener);
  const controls = useControls(change, open, isOpen, isNarrow);
  useShortcuts("app", undefined, {
    "app.panel": { when: () => workspaceId !== "" && finder !== undefined, run: controls.toggle },
  });
  return (
    <SidePanelContext value={controls}>
      <OpeningContexts {...props} open={open} shown={isOpen ? panel.active : undefined}>
        <div className="relative flex h-full overflow-hidden">
          <main ref={chat} inert={isCovering} className="min-w-0 flex-1">
            {children}
          </main>
          {drawn && (
            <DrawnPanel
              {...props}
              panel={isOpen ? panel : drawn}
              isNarrow={isNarrow}
              isLeaving={!isOpen}
              opener={opener}
              onLeft={() => setDrawn(undefined)}
            />
          )}
          {isCovering && <ToastAnchor at="panel" />}
        </div>
      </OpeningContexts>
    </SidePanelContext>
  );
}

type Open = (step: PanelChange, from?: Element | null) => void;

interface OpeningContextsProps extends SidePanelProps {
  readonly open: Open;
  /** The tab on screen. */
  readonly shown: Tab | undefined;
}

/** Gives pages, rows and mentions their one way into the panel. */
function OpeningContexts({ workspaceId, findFiles, open, shown, children }: OpeningContextsProps) {
  const live = useRef(findFiles);
  useLayoutEffect(() => {
    live.current = findFiles;
  });
  // Nothing else has files that could be opened: those of another repository may go by the same names.
  const isKnown = useRepository(workspaceId).state === "known";
  const openers = useMemo(
    () => ({
      onOpen: (path: string, from?: Element, seq?: bigint): void => {
        // A sound that is opened from the chat starts by itself.
        signalOpenedPath(path);
        open(openingOf({ path, seq }, live.current()), from);
      },
      onOpenFolder: (path: string): void => open(showInFinder(path, live.current())),
      onOpenResult: (taskId: string, output: string, from: HTMLElement, turn?: string): void => {
        signalOpenedPath(output);
        const pick = { output, turn, result: undefined };
        open({ type: "open", tab: { kind: "results", taskId, pick } }, from);
      },
      isMade: (path: string, seq: bigint): boolean =>
        madeBy({ path, seq }, live.current().made) !== undefined,
    }),
    [open],
  );
  const files = useMemo(() => ({ workspaceId, ...(isKnown && openers) }), [workspaceId, isKnown, openers]);
  const page = shown?.kind === "page" ? shown : undefined;
  const pages = useMemo(
    (): AgentPagePanel => ({
      shown: page && { ...page, revisionId: page.revisionId ?? "" },
      open: (next) => open({ type: "open", tab: { kind: "page", ...next } }),
      openFile(path) {
        if (!isKnown) return;
        const { repositoryId } = live.current();
        open({ type: "open", tab: { kind: "file", path: normalizeWorkspacePath(path), repositoryId } });
      },
    }),
    [page, open, isKnown],
  );
  return (
    <MessageFilesContext value={files}>
      <AgentPagePanelContext value={pages}>{children}</AgentPagePanelContext>
    </MessageFilesContext>
  );
}

/** Shows the panel and puts it away. */
function useControls(change: PanelKeeper["change"], open: Open, isOpen: boolean, isNarrow: boolean) {
  const covers = useRef(false);
  useLayoutEffect(() => {
    covers.current = isNarrow && isOpen;
  });
  return useMemo(
    () => ({
      isOpen,
      open,
      toggle: () => (isOpen ? change({ type: "collapse" }) : open(openFinder)),
      /** Lets the person answer what the agent asks. */
      uncover() {
        if (covers.current) change({ type: "collapse" });
      },
    }),
    [isOpen, open, change],
  );
}

interface DrawnPanelProps extends SidePanelProps {
  readonly panel: Panel;
  readonly isNarrow: boolean;
  readonly isLeaving: boolean;
  readonly opener: RefObject<HTMLElement | undefined>;
  readonly onLeft: () => void;
}

function DrawnPanel(props: DrawnPanelProps) {
  const { workspaceId, ownRepositoryId, keeper, finder, panel, isNarrow } = props;
  const { change } = keeper;
  const { tabs, active, isWide } = panel;
  const keys = useMemo(() => tabs.map(tabKey), [tabs]);
  const openKey = useCallback(
    (key: string) => {
      const tab = parseTab(key);
      if (tab) change({ type: "open", tab });
    },
    [change],
  );
  const rename = useCallback(
    (to: (key: string) => string) => change({ type: "rename", rename: to }),
    [change],
  );
  return (
    <FileTabsPanel
      workspaceId={workspaceId}
      repositoryId={ownRepositoryId}
      tabs={keys}
      active={active ? tabKey(active) : ""}
      onSelect={(key) => change({ type: "select", key })}
      onClose={(key) => change({ type: "close", key })}
      onReorder={finder === "all" ? (order) => change({ type: "reorder", keys: order }) : undefined}
      wide={isNarrow || isWide}
      onWide={isNarrow ? undefined : (wide) => change({ type: "widen", isWide: wide })}
      onCollapse={() => change({ type: "collapse" })}
      leaving={props.isLeaving}
      onLeft={props.onLeft}
      browser={useBrowser(props, openKey, rename)}
      pane={paneOf(props)}
      files={
        finder && {
          onOpen: openKey,
          onRename: rename,
          hasPlaces: finder === "all",
          onOpenFolder: (browse) => change({ ...openFinder, browse }),
        }
      }
    />
  );
}

/** The Finder stays as it is while another tab shows. */
function useBrowser(
  { finder, findFiles, keeper, panel }: DrawnPanelProps,
  openKey: (key: string) => void,
  onRenameFiles: (rename: (key: string) => string) => void,
): ReactNode {
  const { change } = keeper;
  const { browse } = panel;
  const hasFinder = panel.tabs.some(({ kind }) => kind === "finder");
  const live = useRef(findFiles);
  useLayoutEffect(() => {
    live.current = findFiles;
  });
  return useMemo(
    () =>
      hasFinder && (
        <FinderPage
          // Where a person was in one Space leads nowhere in the next.
          key={finder === "space" ? browse.project : finder}
          browsed={withBrowseDefaults(browse)}
          onBrowse={(to) => change({ type: "browse", change: (before) => to(withBrowseDefaults(before)) })}
          scoped={finder === "space"}
          onOpenFile={(key) => {
            const files = live.current();
            const { space, path } = parseRepoPathKey(key);
            // A motion piece that was presented in the chat opens to be watched, not as the text that it is.
            if (space === files.repositoryId && isMotionPiecePath(path)) change(openingOf({ path }, files));
            else openKey(key);
          }}
          onRenameFiles={onRenameFiles}
        />
      ),
    [hasFinder, browse, finder, change, openKey, onRenameFiles],
  );
}

/** What the active tab shows when it is neither the Finder nor a file. */
function paneOf(props: DrawnPanelProps): ReactNode {
  const { workspaceId, chatId, repositoryId, keeper, findFiles, panel, isNarrow, opener } = props;
  const { change } = keeper;
  const { active, isWide } = panel;
  if (active?.kind === "page") {
    const page = { ...active, revisionId: active.revisionId ?? "" };
    const onChoose = (revisionId: string): void => change({ type: "pick", tab: { ...active, revisionId } });
    const key = tabKey(active);
    return isMotionPiecePath(active.path) ? (
      <MotionPane
        key={key}
        workspaceId={workspaceId}
        chatId={chatId}
        page={page}
        onChoose={onChoose}
        expanded={!isNarrow && isWide}
        onExpand={isNarrow ? undefined : (wide) => change({ type: "widen", isWide: wide })}
        onClose={() => change({ type: "close", key })}
      />
    ) : (
      <AgentPagePane
        key={key}
        workspaceId={workspaceId}
        chatId={chatId}
        page={page}
        onChoose={onChoose}
        onClose={() => change({ type: "close", key })}
      />
    );
  }
  if (active?.kind === "ideas") return <IdeasGallery workspaceId={workspaceId} />;
  if (active?.kind === "scheduled") return <ScheduledList spaceId={panel.browse.project ?? ""} />;
  if (active?.kind !== "results") return undefined;
  const { taskId, pick = noPick } = active;
  const widen = (wide: boolean) => () => change({ type: "widen", isWide: wide });
  return (
    <TaskResultsPanel
      key={taskId}
      workspaceId={workspaceId}
      repositoryId={repositoryId}
      taskId={taskId}
      search={pick}
      onSearch={(next) => change({ type: "pick", tab: { ...active, pick: next } })}
      onMissing={(path) => {
        const { repositoryId: own } = findFiles();
        const file: Tab = { kind: "file", path: normalizeWorkspacePath(path), repositoryId: own };
        change({ type: "close", key: tabKey(active) }, { type: "open", tab: file });
      }}
      opener={opener}
      onExpand={isNarrow ? undefined : widen(!isWide)}
      onBack={isNarrow ? () => change({ type: "collapse" }) : isWide ? widen(false) : undefined}
    />
  );
}

const noPick: ResultPick = {};

/** Whoever closes what they have opened from the chat goes on there, where they pressed. */
function useReturnToChat(
  shown: Tab | undefined,
  chat: RefObject<HTMLElement | null>,
  opener: RefObject<HTMLElement | undefined>,
): void {
  const before = useRef<Tab>(undefined);
  useEffect(() => {
    const left = before.current;
    before.current = shown;
    if (!left || (shown && tabKey(shown) === tabKey(left))) return;
    requestAnimationFrame(() => {
      const { activeElement, body } = document;
      // A panel that slides out still has the button that closed it.
      const isInPanel =
        !shown &&
        !chat.current?.contains(activeElement) &&
        chat.current?.parentElement?.contains(activeElement);
      if (activeElement !== body && !isInPanel) return;
      if (opener.current?.isConnected) opener.current.focus({ preventScroll: true });
      else if (left.kind === "page") focusPageCard(left.path);
    });
  }, [shown, chat, opener]);
}
