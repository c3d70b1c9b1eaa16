import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { filesPaneKey, parseRepoPathKey } from "~/pages/conversation/screens/home-search.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { CloseButton, IconButton } from "~/pages/ui/icon-button.tsx";
import { CollapseIcon, ExpandIcon } from "~/pages/ui/icons.tsx";
import { usePanelWidth } from "../resize/panel-width.ts";
import { ResizeHandle } from "../resize/resize-handle.tsx";
import { FileTab } from "./file-tab.tsx";
import { slidePanel } from "./slide-panel.ts";
import { isFileTab, tabLabel } from "./tab-keys.ts";
import { TabStrip } from "./tab-strip.tsx";

interface FileTabsPanelProps {
  readonly workspaceId: string;
  /** Holds the files whose tabs name no repository. */
  readonly repositoryId: string;
  readonly tabs: readonly string[];
  readonly active: string;
  readonly onSelect: (key: string) => void;
  readonly onClose: (key: string) => void;
  /** It covers the chat. */
  readonly wide: boolean;
  /** Absent where the panel always covers the chat. */
  readonly onWide?: ((wide: boolean) => void) | undefined;
  readonly onCollapse: () => void;
  readonly leaving: boolean;
  readonly onLeft: () => void;
  readonly browser: ReactNode;
  /** Shows a folder in the Finder, with the file of this tab selected; without one, the Finder's top. */
  readonly onOpenFolder: (key: string, folder?: string) => void;
}

const minWidthPx = 320;
const chatWidthPx = 420;
const collapsePx = 210;

/** The panel beside the chat: the Finder, and files, each under a tab. */
export function FileTabsPanel(props: FileTabsPanelProps) {
  const { workspaceId, repositoryId, tabs, active, onSelect, onClose, wide, onWide, onCollapse } = props;
  const panel = useRef<HTMLElement>(null);
  const { width, keep } = usePanelWidth("files");
  useSlide(panel, props);
  const step = (by: number) => ({
    when: () => tabs.length > 1,
    run: () => onSelect(tabs.at((tabs.indexOf(active) + by) % tabs.length)!),
  });
  useShortcuts(
    "files",
    panel,
    {
      "files.next": step(1),
      "files.previous": step(-1),
      "files.close": { when: () => tabs.includes(active), run: () => onClose(active) },
    },
    { layer: true },
  );
  const limits = () => {
    const room = panel.current?.parentElement?.clientWidth ?? 1200;
    return { min: minWidthPx, max: Math.max(minWidthPx, room - chatWidthPx), collapse: collapsePx };
  };
  const { space, path } = parseRepoPathKey(active);
  return (
    <section
      ref={panel}
      aria-label="Finder"
      style={{ "--panel-width": width ? `${width}px` : undefined } as CSSProperties}
      className={cn(
        "flex min-h-0 flex-col bg-panel",
        wide
          ? "absolute inset-0 z-10"
          : "relative w-(--panel-width,50%) max-w-[calc(100%-420px)] min-w-80 shrink-0 border-s border-line-subtle",
      )}
    >
      {!wide && (
        <ResizeHandle
          label="Resize the file preview"
          className="-start-1"
          width={() => panel.current?.getBoundingClientRect().width ?? 480}
          limits={limits}
          apply={(next) => panel.current?.style.setProperty("--panel-width", `${next}px`)}
          onCommit={keep}
          onCollapse={onCollapse}
        />
      )}
      <TabStrip tabs={tabs} active={active} onSelect={onSelect} onClose={onClose}>
        {onWide && (
          <IconButton label={wide ? "Show chat beside" : "Expand"} onClick={() => onWide(!wide)}>
            {wide ? <CollapseIcon /> : <ExpandIcon />}
          </IconButton>
        )}
        <CloseButton shortcut="app.panel" onClick={onCollapse} />
      </TabStrip>
      {props.browser && (
        <div className={cn("min-h-0 flex-1", active !== filesPaneKey && "hidden")}>{props.browser}</div>
      )}
      {isFileTab(active) && (
        <div className="min-h-0 flex-1">
          <FileTab
            key={active}
            workspaceId={workspaceId}
            repositoryId={space ?? repositoryId}
            path={path}
            label={tabLabel(active)}
            onOpenFolder={(folder) => props.onOpenFolder(active, folder)}
            onGone={() => onClose(active)}
          />
        </div>
      )}
    </section>
  );
}

function useSlide(
  panel: React.RefObject<HTMLElement | null>,
  { wide, leaving, onLeft }: FileTabsPanelProps,
): void {
  const latest = useRef({ wide, onLeft });
  useLayoutEffect(() => {
    latest.current = { wide, onLeft };
  });
  useLayoutEffect(() => {
    if (panel.current)
      slidePanel(panel.current, latest.current.wide, !leaving, () => leaving && latest.current.onLeft());
  }, [panel, leaving]);
  useEffect(() => {
    if (wide) for (const animation of panel.current?.getAnimations() ?? []) animation.finish();
  }, [panel, wide]);
}
