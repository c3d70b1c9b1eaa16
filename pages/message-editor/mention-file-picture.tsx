/*
 * Shows a picture for one mentioned file from what the file query answers. A video asks a second
 * query for its poster, when it has one, and the poster's picture then takes the place of the
 * video's own. The chosen picture is drawn and also handed to the listener after the render;
 * without one, an icon is picked by folder or by the kind the path suggests.
 */
import { useQuery } from "@tanstack/react-query";
import { type CSSProperties, useEffect } from "react";
import { mediaKindOfPath } from "~/pages/base/media-kinds.ts";
import { FolderIcon } from "~/pages/ui/icons.tsx";
import { mentionFileQuery } from "./mention-file.ts";
import { mentionKindIcons } from "./mention-kind-icons.ts";
import { type MentionPictureInfo, stillMoment } from "./mention-picture-element.ts";

interface MentionFilePictureProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly path: string;
  /** The path of a still, for a video without a picture of its own. */
  readonly poster?: string | undefined;
  readonly className?: string;
  /** For a box around the icon that stands in for a picture. */
  readonly iconClassName?: string;
  /** Hears of the picture, so that the editor can show it too. */
  readonly onPicture?: (path: string, picture: MentionPictureInfo) => void;
}

/** A mentioned file's own picture, or the icon of its kind. */
export function MentionFilePicture(props: MentionFilePictureProps) {
  const { workspaceId, repositoryId, path, poster = "", className, iconClassName, onPicture } = props;
  const repository = { workspaceId, repoId: repositoryId };
  const { data } = useQuery(mentionFileQuery(repository, path));
  // The first answer decides whether the poster is needed, so an image with a poster causes no
  // second request.
  const needsStill = poster !== "" && data?.picture?.kind === "video";
  // This replaces the query's own check for empty ids.
  const still = useQuery({ ...mentionFileQuery(repository, poster), enabled: needsStill });
  // Until the still arrives, or if it fails, the video's own picture is shown.
  const picture = (needsStill ? still.data?.picture : undefined) ?? data?.picture;
  // Runs again when the callback changes identity, so callers should pass a stable one.
  useEffect(() => {
    if (picture) onPicture?.(path, picture);
  }, [path, picture, onPicture]);

  if (picture) return <MentionPicture picture={picture} className={className} />;
  const Icon = data?.isFolder ? FolderIcon : mentionKindIcons[mediaKindOfPath(path)];
  const icon = <Icon aria-hidden />;
  return iconClassName === undefined ? icon : <span className={iconClassName}>{icon}</span>;
}

interface MentionPictureProps {
  readonly picture: MentionPictureInfo;
  readonly className?: string | undefined;
}

function MentionPicture({ picture, className }: MentionPictureProps) {
  switch (picture.kind) {
    case "video":
      return (
        <video
          aria-hidden
          muted
          playsInline
          preload="metadata"
          src={picture.url + stillMoment}
          className={className}
        />
      );
    case "image":
      return <img aria-hidden alt="" src={picture.url} className={className} />;
    case "frame": {
      // The cast is needed because the CSS type has no custom properties.
      const cell = { "--rows": picture.rows, "--aspect": picture.aspect } as CSSProperties;
      return (
        <span
          aria-hidden
          className={className === undefined ? "work-frame" : `work-frame ${className}`}
          style={cell}
        >
          <img alt="" src={picture.url} />
        </span>
      );
    }
    // A new kind of picture without a case here fails to compile.
    default:
      return picture satisfies never;
  }
}
