import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { CannotShowActions, CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { Opening } from "~/pages/viewers/opening.tsx";
import { DownloadButton } from "./download-buttons.tsx";
import { FileCard } from "./file-card.tsx";
import { isMedia, isModel, isOfficeFile, isPdf, isText } from "./preview-kinds.ts";
import type { PreviewProps } from "./preview-props.ts";

type Viewer = readonly [
  fits: (file: FileEntry) => boolean,
  View: ReturnType<typeof loadedLater<PreviewProps>>,
];

/** How each kind of file is shown. The first that fits is taken; its module is the view, by default. */
const viewers: readonly Viewer[] = [
  [isMedia, loadedLater(async () => (await import("./media-preview.tsx")).default)],
  [isPdf, loadedLater(async () => (await import("./pdf-preview.tsx")).default)],
  [isModel, loadedLater(async () => (await import("./model-preview.tsx")).default)],
  [isOfficeFile, loadedLater(async () => (await import("./office-preview.tsx")).default)],
  [isText, loadedLater(async () => (await import("./text-preview.tsx")).default)],
];

/** The content of a file, as far as the page can show it. */
export function FilePreviewBody(props: PreviewProps) {
  const { file, source } = props;
  const View = viewers.find(([fits]) => fits(file))?.[1];
  if (!View) return <FileCard file={file} source={source} />;
  return (
    <CannotShowActions value={<DownloadButton file={file} source={source} />}>
      <DrawnApart item={`${file.path} ${file.content?.id}`} instead={<CannotShowNotice />}>
        <View key={keyOf(file)} {...props} meanwhile={<Opening name={file.name} />} />
      </DrawnApart>
    </CannotShowActions>
  );
}

/** What couldn't be shown may be mended in another version. Media follow each other, and texts go on, without a gap. */
function keyOf(file: FileEntry): string {
  if (isMedia(file)) return "media";
  return isText(file) && !isOfficeFile(file) ? file.path : (file.content?.id ?? "");
}
