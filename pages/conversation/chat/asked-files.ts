import type { OpenResult } from "~/pages/agent-work/outcomes/output-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { TaskIndex } from "~/pages/threads/log/task-index.ts";
import { signalOpenedPath } from "~/pages/viewers/players/opened-path.ts";

interface AskedFilesPlace {
  /** The chat. */
  readonly sessionId: string;
  readonly tasks: Pick<TaskIndex, "reported" | "waiting">;
  readonly onOpenResult: OpenResult | undefined;
  readonly onOpenFile: ((path: string) => void) | undefined;
}

type OpenFile = (path: string, element: HTMLElement) => void;

/** Opens the files that a session asks about, as a result where a task made them; nothing where none can be opened. */
export function askedFilesOpener(place: AskedFilesPlace, askerId: string): OpenFile | undefined {
  const { sessionId, tasks, onOpenResult, onOpenFile } = place;
  if (!onOpenFile) return undefined;
  return (path, element) => {
    // So that a sound starts by itself once it is open.
    signalOpenedPath(path);
    const runs = [...tasks.reported.values(), ...tasks.waiting.values()].flat();
    const maker = runs.findLast(({ finished }) =>
      finished?.outputs.some(
        (output) => normalizeWorkspacePath(output.path) === normalizeWorkspacePath(path),
      ),
    );
    if (onOpenResult && maker) onOpenResult(maker.taskId, path, element, maker.finished?.turnId || undefined);
    else if (onOpenResult && askerId !== sessionId) onOpenResult(askerId, path, element);
    else onOpenFile(path);
  };
}
