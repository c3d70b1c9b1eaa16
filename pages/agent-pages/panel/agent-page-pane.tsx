import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useColorScheme } from "~/pages/base/theme.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { FileDetailsPanel } from "~/pages/files/details/file-details-panel.tsx";
import { useChatPages } from "~/pages/threads/chat-pages.ts";
import { knownRepository, RepositoryScope, useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { isSamePage, pageVersions } from "~/pages/threads/log/page-versions.ts";
import { isTurnBusy } from "~/pages/threads/model/turns.ts";
import { isBuilding, usePageTitle } from "~/pages/threads/tabs/page-tab.ts";
import { agentPageTitle } from "~/pages/threads/tabs/page-title.ts";
import type { ShownPage } from "~/pages/threads/tabs/panel-context.ts";
import { useThread } from "~/pages/threads/thread.ts";
import { useThreads } from "~/pages/threads/threads.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Skeleton, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { SidePanel, sidePanelRowClass } from "~/pages/viewers/media/side-panel.tsx";
import { AgentFrame, prepareAgentFrame } from "../agent-frame/agent-frame.tsx";
import { FrameSpinner } from "../agent-frame/frame-spinner.tsx";
import type { PageScroll } from "../agent-frame/shown-page.ts";
import { useLivePage } from "../building/use-live-page.ts";
import { useTypedPage } from "../building/use-typed-page.ts";
import { createPageEdge } from "../walker/page-edge.ts";
import { PageWalker } from "../walker/page-walker.tsx";
import { hasWritten } from "./build-stage.ts";
import { choosePage, type PageChoice } from "./page-choice.ts";
import { PageHead } from "./page-head.tsx";
import { type StagedPage, stagePage } from "./staged-page.ts";
import { useFailedBuild } from "./use-failed-build.ts";
import { usePageBuild } from "./use-page-build.ts";

interface AgentPagePaneProps {
  readonly workspaceId: string;
  readonly page: ShownPage;
  readonly onChoose: (revisionId: string) => void;
  readonly onClose: () => void;
  /** Leads back to the chat; present while the page covers it. */
  readonly onBack: (() => void) | undefined;
}

/** The turns that found no computer to make a page on, for which the panel was closed. */
const closedFor = new Set<string>();

/** A page beside the chat: as the agent makes it, and then in its versions. */
export function AgentPagePane({ workspaceId, page, onChoose, onClose, onBack }: AgentPagePaneProps) {
  const { sessionId, path, revisionId } = page;
  const root = useRef<HTMLDivElement>(null);
  const [hasInfo, setInfo] = useState(false);
  const title = usePageTitle(workspaceId, page) ?? agentPageTitle(path);
  useShortcuts(
    "panel",
    root,
    { "panel.back": { when: () => onBack !== undefined, run: () => onBack?.() } },
    { layer: onBack !== undefined },
  );
  // Its last entries are enough: what counts is what the session presents now.
  const { view, loaded, entries, running } = useThread(workspaceId, sessionId, true);
  const turn = view?.session?.turn;
  const pages = useChatPages(workspaceId, sessionId);
  const presented = useMemo(() => pages.filter((one) => isSamePage(one.path, path)), [pages, path]);
  const versions = useMemo(() => pageVersions(presented), [presented]);
  const building = isBuilding(turn, path);
  const typed = useTypedPage(workspaceId, sessionId, turn?.id ?? "", path);
  const file = useLivePage(workspaceId, path, building);
  const client = useQueryClient();
  useEffect(() => void prepareAgentFrame(client), [client]);
  const isTypedInVain = entries.some(
    ({ body }) => body.case === "toolResult" && body.value.callId === typed?.callId && body.value.error,
  );
  const { turnId: makerId, failed, withoutComputer } = useFailedBuild(turn, path);
  // Whatever else the agent does since, it doesn't finish this page.
  const busy =
    isTurnBusy(turn) && (makerId ? turn?.id === makerId : hasWritten(entries, turn?.id ?? "", path));
  const choice = loaded
    ? choosePage({
        sessionId,
        versions,
        chosen: revisionId,
        building,
        busy,
        failed,
        typed,
        isTypedInVain,
        file,
      })
    : undefined;
  const turnWithoutComputer = loaded && versions.length === 0 ? withoutComputer : "";
  const close = useLatest(onClose);
  useEffect(() => {
    if (!turnWithoutComputer || closedFor.has(turnWithoutComputer)) return;
    closedFor.add(turnWithoutComputer);
    close.current();
  }, [turnWithoutComputer, close]);
  const { threads } = useThreads(workspaceId, sessionId);
  const look = threads.findLast(
    (task) => task.parentSessionId === sessionId && task.agentConfig === "look" && isTurnBusy(task.turn),
  );
  const build = usePageBuild({
    path,
    turn,
    look: look?.turn,
    building,
    entries,
    running: useMemo(() => new Set(running.map(({ callId }) => callId)), [running]),
    begun: choice?.shown.building !== undefined,
    presented: versions.some(({ turnId }) => turnId === turn?.id),
  });

  const chatRepositoryId = useRepositoryId(workspaceId);
  const details = (
    <FileDetailsPanel
      workspaceId={workspaceId}
      repositoryId={versions.at(-1)?.repositoryId || chatRepositoryId}
      path={normalizeWorkspacePath(path)}
      {...(revisionId && { revisionId })}
    />
  );
  return (
    <div ref={root} className="flex h-full flex-col">
      <PageHead
        title={title}
        versions={versions}
        hasFile={versions.length > 0 || !building}
        chosen={revisionId}
        onChoose={onChoose}
        hasInfo={hasInfo}
        onInfo={setInfo}
      />
      <div className={cn(sidePanelRowClass, "flex-1")}>
        <PageStage
          workspaceId={workspaceId}
          path={path}
          choice={choice}
          outdated={choice?.key === versions.at(-1)?.revisionId && presented.at(-1)?.revisionId === ""}
          building={building}
          failed={failed}
          build={build}
        />
        <SidePanel
          side={hasInfo ? "info" : undefined}
          label={() => "Details"}
          onClose={() => setInfo(false)}
          content={() => details}
        />
      </div>
    </div>
  );
}

interface PageStageProps {
  readonly workspaceId: string;
  readonly path: string;
  readonly choice: PageChoice | undefined;
  /** A newer version is on its way, which the person may have seen being made. */
  readonly outdated: boolean;
  readonly building: boolean;
  readonly failed: boolean;
  readonly build: ReturnType<typeof usePageBuild>;
}

/** Shows one page after another without a gap: the next one loads behind the last, and then takes its place. */
function PageStage(props: PageStageProps) {
  const { workspaceId, path, choice, outdated, building, failed, build } = props;
  const [known, setStage] = useState<StagedPage>({});
  const stage = stagePage(known, outdated && known.shown ? undefined : choice);
  if (stage !== known) setStage(stage);
  const { shown, next } = stage;
  const [edge] = useState(createPageEdge);
  const scroll = useMemo(
    (): PageScroll => ({
      at: () => edge.at().y,
      to: (y) => edge.move({ y }),
      sized: (height, frame) => edge.move({ height, frame }),
    }),
    [edge],
  );
  const scheme = useColorScheme();
  const { turnId, mode } = build;
  return (
    <div
      data-ui-scroll=""
      data-building={building || undefined}
      className={cn("relative min-w-0 flex-1", outdated && shown && !shown.shown.building && "shimmer")}
    >
      {!shown && !failed && (
        <Placeholder building={turnId !== ""} onHeight={(height) => edge.move({ height })} />
      )}
      {[shown ?? [], next ?? []].flat().map((one) => {
        const isNext = one === next;
        return (
          <div
            key={one.key}
            inert={isNext}
            aria-hidden={isNext || undefined}
            // Browsers let frames rest that are hidden in other ways, and it would never get ready.
            className={cn("absolute inset-0", isNext && "opacity-0")}
          >
            <RepositoryScope repository={knownRepository(one.repositoryId)}>
              <AgentFrame
                workspaceId={workspaceId}
                sessionId={one.sessionId}
                ui={path}
                place="panel"
                shown={one.shown}
                scroll={isNext ? { at: scroll.at } : scroll}
                {...(isNext && { onLoaded: () => setStage((now) => ({ shown: now.next ?? now.shown })) })}
              />
            </RepositoryScope>
          </div>
        );
      })}
      <output className="sr-only">{build.stage}</output>
      {turnId && (
        // It takes its colours when it begins.
        <PageWalker key={`${scheme} ${turnId}`} edge={edge} mode={mode} />
      )}
    </div>
  );
}

interface PlaceholderProps {
  readonly building: boolean;
  readonly onHeight: (height: number) => void;
}

function Placeholder({ building, onHeight }: PlaceholderProps) {
  const outline = useRef<HTMLDivElement>(null);
  const tell = useRef(onHeight);
  useLayoutEffect(() => {
    if (outline.current) tell.current(outline.current.offsetHeight);
  }, []);
  if (!building) return <FrameSpinner place="panel" />;
  return (
    <div ref={outline}>
      <Skeleton label="The page appears here as Zumo writes it" className="p-(--gutter-panel)">
        <SkeletonText lines={6} />
      </Skeleton>
    </div>
  );
}
