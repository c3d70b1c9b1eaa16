import { useState } from "react";
import { mediaUrl } from "~/pages/platform/media.ts";
import { cn } from "./class-names.ts";

interface AvatarProps {
  readonly name: string;
  readonly imageId?: string | undefined;
  readonly size?: "xs" | "sm" | "md";
}

const sizes = { xs: "size-5 text-xs", sm: "size-7 text-xs", md: "size-10 text-sm" };

/** A person's picture, or the first letter of their name. */
export function Avatar({ name, imageId, size = "md" }: AvatarProps) {
  // A letter does until the picture has another address.
  const [failed, setFailed] = useState<string>();
  const url = imageId ? mediaUrl(`/images/${imageId}`) : undefined;
  return (
    <span
      // The name stands beside it.
      aria-hidden
      className={cn(
        "relative grid shrink-0 grid-rows-1 place-items-center overflow-hidden rounded-full bg-fill font-medium text-fg-secondary",
        "after:absolute after:inset-0 after:rounded-full after:shadow-ui-edge after:content-['']",
        sizes[size],
      )}
    >
      {url && url !== failed ? (
        <img src={url} alt="" className="size-full object-cover" onError={() => setFailed(url)} />
      ) : (
        Array.from(name)[0]?.toUpperCase()
      )}
    </span>
  );
}
