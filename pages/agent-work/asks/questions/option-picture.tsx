import { useState } from "react";
import { useFileAtPath } from "~/pages/repositories/revisions/use-file-at-path.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";

interface PictureProps {
  readonly workspaceId: string;
  readonly path: string;
  /** The option's. */
  readonly label: string;
  /** What there is to see. */
  readonly words: string;
}

/** The picture may still be on its way when the question comes. */
const retries = 20;
const tile =
  "grid aspect-video w-full grid-rows-1 place-items-center overflow-hidden rounded-lg bg-fill text-meta";

/** The picture of an option, which opens large. */
export function OptionPicture({ workspaceId, path, label, words }: PictureProps) {
  const { file, gone } = useFileAtPath(workspaceId, useRepositoryId(workspaceId), path, retries);
  const [isLarge, setLarge] = useState(false);
  const src = file?.thumbnail ?? file?.url;
  if (gone || src === "") return <span className={tile}>Couldn’t show</span>;
  if (!src) return <span className={cn(tile, "shimmer")} />;
  return (
    <>
      <button
        type="button"
        aria-label={`Enlarge ${label}`}
        className={cn(tile, "cursor-zoom-in")}
        onClick={() => setLarge(true)}
      >
        <img src={src} alt="" className="size-full object-cover" />
      </button>
      <Dialog open={isLarge} onOpenChange={setLarge} title={label} size="lg">
        <PickedPicture workspaceId={workspaceId} path={path} words={words} />
      </Dialog>
    </>
  );
}

function PickedPicture({ workspaceId, path, words }: Omit<PictureProps, "label">) {
  const { file, gone } = useFileAtPath(workspaceId, useRepositoryId(workspaceId), path);
  if (gone || file?.url === "") return <span className={tile}>Couldn’t show this picture</span>;
  if (!file) return <span className={cn(tile, "shimmer")} />;
  return <img src={file.url} alt={words} className="work-pick-large mx-auto max-h-[70dvh] rounded-lg" />;
}
