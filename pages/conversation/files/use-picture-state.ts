import { useMemo } from "react";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { LocalPicture } from "~/pages/files/pictures/local-pictures.ts";
import { useLocalPicture } from "~/pages/files/pictures/use-local-picture.ts";
import { useFileAtPath } from "~/pages/repositories/revisions/use-file-at-path.ts";
import { thumbhashDataUrl } from "~/pages/repositories/thumbhash.ts";

export interface PictureState {
  readonly isLoading: boolean;
  /** Of a file that was picked on this computer. */
  readonly local: LocalPicture | undefined;
  /** Empty while there is no picture. */
  readonly placeholder: string;
  readonly thumbnail: string | undefined;
  /** The file itself; empty until it is known. */
  readonly url: string;
  readonly contentId: string;
  readonly sizeBytes: number;
  readonly width: number;
  readonly height: number;
}

/** All there is to show of a file, and more as soon as the service has made it. */
export function usePictureState(workspaceId: string, repositoryId: string, path: string): PictureState {
  const { file, gone } = useFileAtPath(workspaceId, repositoryId, path);
  const {
    url = "",
    contentId = "",
    sizeBytes = 0,
    admissionId,
    thumbhash,
    width = 0,
    height = 0,
  } = file ?? {};
  const local = useLocalPicture({
    repositoryId,
    path: normalizeWorkspacePath(path),
    ...(admissionId !== undefined && { admissionId }),
  });
  const placeholder = useMemo(() => thumbhashDataUrl(thumbhash) ?? "", [thumbhash]);
  return {
    isLoading: !file && !gone,
    local: local?.state === "undecodable" ? undefined : local,
    placeholder,
    thumbnail: file?.thumbnail,
    url,
    contentId,
    sizeBytes,
    width,
    height,
  };
}
