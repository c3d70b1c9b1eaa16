import { ImageIcon, PlainFileIcon, VideoIcon } from "~/pages/ui/icons.tsx";

/** For a mentioned file of which there is no picture. */
export const mentionKindIcons = { image: ImageIcon, video: VideoIcon, file: PlainFileIcon } as const;
