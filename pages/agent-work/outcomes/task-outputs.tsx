import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isSamePage } from "~/pages/conversation/live/log/page-versions.ts";
import { PresentedPageCard } from "~/pages/agent-pages/panel/presented-page-card.tsx";
import { AgentPagesContext } from "~/pages/conversation/live/log/contexts.ts";
import { useShared } from "~/pages/conversation/live/shared-value.ts";
import { mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { FileOutput } from "./file-output.tsx";
import { isPicturedPath, MediaOutputGrid } from "./media-output-grid.tsx";
import { isModelPath, isRoomCopy, type OpenResult, type TaskOutput } from "./output-kinds.ts";
import { isSoundPath, SoundOutput } from "./sound-output.tsx";

interface TaskOutputsProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly outputs: readonly TaskOutput[];
  /** What the service tells of the files, by path. */
  readonly stored: ReadonlyMap<string, PresentedFile>;
  readonly onOpenResult?: OpenResult | undefined;
  readonly onOpenFile?: ((path: string) => void) | undefined;
  /** The run that made them, when the task has gone on since. */
  readonly earlierTurnId?: string | undefined;
}

/** What a task or a priced run made: pictures to look at first, then sounds, then the files. */
export function TaskOutputs(props: TaskOutputsProps) {
  const { workspaceId, taskId, outputs, stored, onOpenResult, onOpenFile, earlierTurnId } = props;
  const pages = useShared(AgentPagesContext, ({ presented }) => presented);
  const isPage = (path: string) =>
    pages.some((one) => one.sessionId === taskId && isSamePage(one.path, path));
  const shown = outputs.filter(({ path }) => !isRoomCopy(path, outputs));
  // Each model that turns takes a good part of the graphics card: one is enough.
  const model = shown.find(({ path }) => isModelPath(path));
  const pictured = shown.filter(
    (output) => isPicturedPath(output.path) && (!isModelPath(output.path) || output === model),
  );
  const sounds = shown.filter(({ path }) => isSoundPath(path));
  const openerOf = (path: string) =>
    onOpenResult && mediaPathPattern.test(path)
      ? (_: string, element: HTMLElement) => onOpenResult(taskId, path, element)
      : onOpenFile;
  return (
    <div className="grid gap-2">
      {pictured.length > 0 && (
        <MediaOutputGrid
          workspaceId={workspaceId}
          taskId={taskId}
          outputs={pictured}
          stored={stored}
          onOpenResult={onOpenResult}
        />
      )}
      {sounds.map((output) => (
        <SoundOutput
          key={output.path}
          workspaceId={workspaceId}
          taskId={taskId}
          output={output}
          stored={stored.get(normalizeWorkspacePath(output.path))}
          onOpenResult={onOpenResult}
        />
      ))}
      {shown
        .filter((output) => !pictured.includes(output) && !sounds.includes(output))
        .map((output) =>
          isPage(output.path) ? (
            <PresentedPageCard
              key={output.path}
              workspaceId={workspaceId}
              sessionId={taskId}
              path={output.path}
              presented={pages}
              earlierTurnId={earlierTurnId}
            />
          ) : (
            <FileOutput
              key={output.path}
              workspaceId={workspaceId}
              output={output}
              stored={stored.get(normalizeWorkspacePath(output.path))}
              onOpen={openerOf(output.path)}
            />
          ),
        )}
    </div>
  );
}
