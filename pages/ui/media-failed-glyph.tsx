import { iconSize, MediaMissingIcon, VideoIcon } from "./icons.tsx";

/** In the middle of a frame whose picture can't be shown, or of a video too small to play there. */
export function MediaFailedGlyph({ kind = "failed" }: { readonly kind?: "failed" | "video" }) {
  const Icon = kind === "video" ? VideoIcon : MediaMissingIcon;
  return (
    <span aria-hidden className="absolute inset-0 grid place-items-center text-fg-secondary">
      <Icon size={iconSize.md} />
    </span>
  );
}
