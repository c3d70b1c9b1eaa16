import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Notice } from "~/pages/ui/notice.tsx";
import type { useFileDownload } from "./use-file-download.ts";

interface DownloadNoticeProps {
  readonly downloads: ReturnType<typeof useFileDownload>;
}

/** How the preparation of a download goes. */
export function DownloadNotice({ downloads: { notice, dismiss } }: DownloadNoticeProps) {
  if (!notice) return null;
  return notice.state === "pending" ? (
    <Notice pending>{notice.text}</Notice>
  ) : (
    <ErrorNotice variant="strip" retry={dismiss} retryLabel="Dismiss">
      {notice.text}
    </ErrorNotice>
  );
}
