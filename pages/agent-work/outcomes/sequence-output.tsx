import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useRepositoryId } from "~/pages/conversation/live/data/repository-scope.tsx";
import { timestampMs } from "~/pages/conversation/live/model/timestamps.ts";
import { formatNanousd } from "~/pages/conversation/live/words/work-words.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { aspectOf } from "~/pages/ui/media/aspect.ts";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { countOf, formatDuration } from "~/pages/ui/format.ts";
import { MetaFacts } from "~/pages/ui/meta-facts.tsx";
import { useSequencePlan } from "~/pages/viewers/results/use-sequence-plan.ts";
import { sequenceCutOf } from "~/pages/conversation/live/work/sequence-cut.ts";
import { useVideoMetadata } from "~/pages/ui/media/use-video-metadata.ts";
import { useOutputMedia } from "./output-file.ts";
import type { OpenResult, TaskOutput } from "./output-kinds.ts";

interface SequenceOutputProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly output: TaskOutput;
  /** What the service tells of the run's files, by path. */
  readonly stored: ReadonlyMap<string, PresentedFile>;
  readonly onOpenResult: OpenResult;
}

/** A sequence that a task has cut together, with how many parts it has and what they cost. */
export function SequenceOutput({ workspaceId, taskId, output, stored, onOpenResult }: SequenceOutputProps) {
  const ownRepositoryId = useRepositoryId(workspaceId);
  const path = normalizeWorkspacePath(output.path);
  const own = stored.get(path);
  const repositoryId = own?.repositoryId || ownRepositoryId;
  const { state, url, thumbnail } = useOutputMedia(workspaceId, repositoryId, path, own);
  const video = useVideoMetadata(url ?? "");
  const plan = useSequencePlan(workspaceId, {
    repositoryId,
    path,
    revisionId: own?.revisionId ?? "",
    publishedAt: timestampMs(own?.savedAt) || 1,
    newest: !own?.revisionId,
  });
  const folder = path.slice(0, path.lastIndexOf("/") + 1);
  const parts = [...stored].filter(
    ([part]) => part.startsWith(folder) && sequenceCutOf(part)?.role === "part",
  );
  const cost = parts.reduce((sum, [, { costNanousd }]) => sum + costNanousd, 0n);
  const partCount = parts.length || (plan?.parts.length ?? 0);
  const title = output.title || plan?.title || "Sequence";
  return (
    <div data-output={output.path} className="mb-3 grid max-w-105 gap-1.5">
      <MediaTile
        chat
        kind="video"
        aspect={video?.width ? aspectOf(video.width, video.height) : "16:9"}
        poster={thumbnail}
        video={url}
        seconds={video?.seconds}
        state={state === "ready" ? "ready" : state === "missing" ? "failed" : "loading"}
        text="Couldn’t show this sequence"
        aria-label={`Open ${title}`}
        onClick={(element) => onOpenResult(taskId, output.path, element)}
      />
      <MetaFacts
        facts={[
          "Previz",
          { text: title, priority: 2 },
          partCount > 1 && countOf(partCount, "part"),
          video && video.seconds > 0 && formatDuration(video.seconds),
          cost > 0n && formatNanousd(cost),
        ]}
      />
    </div>
  );
}

/** The last joined cut among what a run made, and everything that belongs to it. */
export function finalSequenceOf(outputs: readonly TaskOutput[]) {
  const final = outputs.findLast(({ path }) => {
    const cut = sequenceCutOf(normalizeWorkspacePath(path));
    return cut?.role === "final" && cut.folder !== "/";
  });
  if (!final) return undefined;
  const { folder } = sequenceCutOf(normalizeWorkspacePath(final.path))!;
  const inside = ["sequence.json", "previz/", "final/"].map((name) => folder + name);
  return {
    final,
    isInside: ({ path }: TaskOutput): boolean =>
      inside.some((place) => normalizeWorkspacePath(path).startsWith(place)),
  };
}
