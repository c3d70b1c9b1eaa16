import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { useFileAtPath } from "~/pages/repositories/revisions/use-file-at-path.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { MediaFailedGlyph } from "~/pages/ui/media-failed-glyph.tsx";

interface WorkItemPreviewProps {
  readonly workspaceId: string;
  /** The path of a picture; may be empty. */
  readonly still: string;
  /** The path of a clip; may be empty. */
  readonly video: string;
}

const retries = 5;
const box =
  "relative grid aspect-video w-16 shrink-0 grid-rows-1 place-items-center overflow-hidden rounded-lg bg-fill";

/** How a part of the work looks so far. */
export function WorkItemPreview({ workspaceId, still, video }: WorkItemPreviewProps) {
  const repositoryId = useRepositoryId(workspaceId);
  const picture = useFileAtPath(workspaceId, repositoryId, still, retries);
  const clip = useFileAtPath(workspaceId, repositoryId, prefersReducedMotion() ? "" : video, retries);
  const poster = picture.file && (picture.file.thumbnail ?? picture.file.url);
  const look = "size-full object-cover";
  return (
    <span aria-hidden className={cn(box, !clip.file && !poster && !(picture.gone && clip.gone) && "shimmer")}>
      {clip.file ? (
        <video autoPlay muted loop playsInline src={clip.file.url} poster={poster} className={look} />
      ) : poster ? (
        <img src={poster} alt="" className={look} />
      ) : (
        picture.gone && clip.gone && <MediaFailedGlyph />
      )}
    </span>
  );
}
