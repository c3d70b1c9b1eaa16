import { useQuery } from "@tanstack/react-query";
import { patternOf } from "~/pages/base/file-types.ts";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { FileKindIcon } from "~/pages/repositories/kinds/file-kind-icon.tsx";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { isSkillFolderPath } from "~/pages/repositories/skill-paths.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";
import { useIsPageBuilding } from "~/pages/threads/tabs/page-tab.ts";
import type { PagePlace } from "~/pages/threads/tabs/panel-context.ts";
import { parseTab } from "~/pages/threads/tabs/side-panel.ts";
import { ResultsKindIcon } from "~/pages/threads/work/results-kind-icon.tsx";
import { ChatIcon, FolderIcon, IdeaIcon, KitIcon, ScheduledIcon, WebIcon } from "~/pages/ui/icons.tsx";
import { PulsingDot } from "~/pages/ui/pulsing-dot.tsx";
import { FileMark } from "../pictures/file-preview.tsx";

interface TabIconProps {
  readonly workspaceId: string;
  /** Holds the files whose tabs name no repository. */
  readonly repositoryId: string;
  readonly tabKey: string;
}

/** What a tab shows before its name: a small picture where the file is one. */
export function TabIcon({ workspaceId, repositoryId, tabKey }: TabIconProps) {
  const tab = parseTab(tabKey);
  switch (tab?.kind) {
    case "finder":
      return <FolderIcon aria-hidden className="size-4 shrink-0" />;
    case "ideas":
      return <IdeaIcon aria-hidden className="size-4 shrink-0" />;
    case "scheduled":
      return <ScheduledIcon aria-hidden className="size-4 shrink-0" />;
    case "thread":
      return <ChatIcon aria-hidden className="size-4 shrink-0" />;
    case "results":
      return <ResultsKindIcon workspaceId={workspaceId} taskId={tab.taskId} />;
    case "page":
      return <PageIcon workspaceId={workspaceId} page={tab} />;
    case "file":
      return (
        <FileIcon workspaceId={workspaceId} repositoryId={tab.repositoryId ?? repositoryId} path={tab.path} />
      );
    case undefined:
      return null;
    default:
      return tab satisfies never;
  }
}

const picturedPattern = patternOf("filtered");

interface FileIconProps extends Omit<TabIconProps, "tabKey"> {
  readonly path: string;
}

function FileIcon({ workspaceId, repositoryId, path }: FileIconProps) {
  if (picturedPattern.test(path))
    return <Picture workspaceId={workspaceId} repositoryId={repositoryId} path={path} />;
  if (/\.kit$/i.test(path)) return <KitIcon aria-hidden className="size-4 shrink-0" />;
  const entry = { ...placeholderFileEntry(workspaceId, path), skill: isSkillFolderPath(path) };
  return <FileKindIcon entry={entry} className="size-4 shrink-0" />;
}

interface PageIconProps {
  readonly workspaceId: string;
  readonly page: PagePlace;
}

function PageIcon({ workspaceId, page }: PageIconProps) {
  if (useIsPageBuilding(workspaceId, page)) return <PulsingDot className="mx-1.25" />;
  return <WebIcon aria-hidden className="size-4 shrink-0" />;
}

function Picture({ workspaceId, repositoryId, path }: FileIconProps) {
  const { source } = useRepositorySource(workspaceId, repositoryId);
  const { data: file } = useQuery(fileQuery(source, path));
  return <FileMark file={file ?? placeholderFileEntry(workspaceId, path)} repositoryId={repositoryId} />;
}
