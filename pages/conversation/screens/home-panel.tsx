import { type ReactNode, useMemo, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { FinderPage } from "~/pages/files/finder/finder-page.tsx";
import { FileTabsPanel } from "~/pages/files/workbench/file-tabs-panel.tsx";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { ToastAnchor } from "~/pages/ui/toast.tsx";
import { usePersonalRepository } from "../data/personal-repository.ts";
import { useSpaces } from "../data/spaces.ts";
import { HomePanelContext } from "./home-panel-context.ts";
import { filesPaneKey, repoPathKey } from "./home-search.ts";
import { RememberHomeView } from "./home-view.ts";
import { useMainPanel } from "./use-main-panel.ts";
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
  const isNarrow = useMediaQuery("(max-width: 980px)");
  const panel = spaceId === undefined ? main.panel : inSpace;
  const { tabs, active, browsed, actions } = panel;
  const isOpen =
    workspaceId !== "" && main.isOpen && (spaceId === undefined ? tabs.length > 0 : space !== undefined);
  // Once closed, it stays until it has slid out.
  const [isDrawn, setDrawn] = useState(isOpen);
  if (isOpen && !isDrawn) setDrawn(true);
  const isCovering = isOpen && (isNarrow || main.isWide);

  const { collapse, open } = main;
  const toggle = () => {
    if (isOpen) collapse();
    else {
      if (spaceId !== undefined && tabs.length === 0) actions.openFile(filesPaneKey);
      open();
    }
  };
  useShortcuts("app", undefined, { "app.panel": { when: () => workspaceId !== "", run: toggle } });
  const controls = {
    isOpen,
    isCovering,
    toggle,
    openFile(path: string) {
      actions.openFile(repoPathKey(path, space?.repositoryId));
      if (spaceId !== undefined) open();
    },
  };
  const close = (key: string) => {
    actions.close(key);
    if (spaceId !== undefined && tabs.length === 1) collapse();
  };
  const browser = useMemo(
    () =>
      tabs.includes(filesPaneKey) && (
        <FinderPage
          browsed={browsed}
          onBrowse={actions.browse}
          scoped={spaceId !== undefined}
          onOpenFile={actions.openFile}
          onRenameFiles={actions.renameFiles}
        />
      ),
    [tabs, browsed, actions, spaceId],
  );
  return (
    <HomePanelContext value={controls}>
      <RememberHomeView workspaceId={workspaceId} restoring={main.isRestoring} />
      <div className="relative flex h-full overflow-hidden">
        <div inert={isCovering} className="min-w-0 flex-1">
          {children}
        </div>
        {isDrawn && (
          <FileTabsPanel
            workspaceId={workspaceId}
            repositoryId={personal.id}
            tabs={tabs}
            active={active}
            onSelect={actions.select}
            onClose={close}
            wide={isNarrow || main.isWide}
            onWide={isNarrow ? undefined : main.setWide}
            onCollapse={collapse}
            leaving={!isOpen}
            onLeft={() => setDrawn(false)}
            browser={browser}
          />
        )}
        {isCovering && <ToastAnchor at="panel" />}
      </div>
    </HomePanelContext>
  );
}
