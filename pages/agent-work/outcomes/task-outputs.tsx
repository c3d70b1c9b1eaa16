import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { FileOutput } from "./file-output.tsx";
import { isPicturedPath, MediaOutputGrid } from "./media-output-grid.tsx";
import { isRoomCopy, type OpenResult, type TaskOutput } from "./output-kinds.ts";

interface TaskOutputsProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly outputs: readonly TaskOutput[];
  /** What the service tells of the files, by path. */
  readonly stored: ReadonlyMap<string, PresentedFile>;
  readonly onOpenResult?: OpenResult | undefined;
  readonly onOpenFile?: ((path: string) => void) | undefined;
}

/** What a task or a priced run made: pictures to look at first, then the files. */
export function TaskOutputs(props: TaskOutputsProps) {
  const { workspaceId, taskId, outputs, stored, onOpenResult, onOpenFile } = props;
  const shown = outputs.filter(({ path }) => !isRoomCopy(path, outputs));
  const pictured = shown.filter(({ path }) => isPicturedPath(path));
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
      {shown
        .filter((output) => !pictured.includes(output))
        .map((output) => (
          <FileOutput
            key={output.path}
            workspaceId={workspaceId}
            output={output}
            stored={stored.get(normalizeWorkspacePath(output.path))}
            onOpen={openerOf(output.path)}
          />
        ))}
    </div>
  );
}
