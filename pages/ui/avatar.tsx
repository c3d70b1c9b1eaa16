import { useState } from "react";
import { mediaUrl } from "~/pages/platform/media.ts";

interface AvatarProps {
  readonly name: string;
  readonly imageId?: string | undefined;
}

/** A person's picture, or the first letter of their name. */
export function Avatar({ name, imageId }: AvatarProps) {
  const [failed, setFailed] = useState<string>();
  const url = imageId ? mediaUrl(`/images/${imageId}`) : undefined;
  return (
    <span className="relative grid size-10 shrink-0 place-items-center overflow-hidden rounded-full bg-fill text-sm font-medium text-fg-secondary after:absolute after:inset-0 after:rounded-full after:shadow-ui-edge after:content-['']">
      {url && url !== failed ? (
        <img src={url} alt="" className="size-full object-cover" onError={() => setFailed(url)} />
      ) : (
        Array.from(name)[0]?.toUpperCase()
      )}
    </span>
  );
}
