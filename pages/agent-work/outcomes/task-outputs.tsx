import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { FileOutput } from "./file-output.tsx";
import { isRoomCopy, type TaskOutput } from "./output-kinds.ts";

interface TaskOutputsProps {
  readonly workspaceId: string;
  readonly outputs: readonly TaskOutput[];
  /** What the service tells of the files, by path. */
  readonly stored: ReadonlyMap<string, PresentedFile>;
  readonly onOpenFile?: ((path: string) => void) | undefined;
}

/** What a task or a priced run made. */
export function TaskOutputs({ workspaceId, outputs, stored, onOpenFile }: TaskOutputsProps) {
  return (
    <div className="grid gap-2">
      {outputs
        .filter(({ path }) => !isRoomCopy(path, outputs))
        .map((output) => (
          <FileOutput
            key={output.path}
            workspaceId={workspaceId}
            output={output}
            stored={stored.get(normalizeWorkspacePath(output.path))}
            onOpenFile={onOpenFile}
          />
        ))}
    </div>
  );
}
