import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { DownloadIcon } from "~/pages/ui/icons.tsx";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import type { RepositorySource } from "../client/branches.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { fileKindLabel } from "../kinds/kind-label.ts";
import { formatSizeDecimal } from "../kinds/size.ts";
import { FilePreview } from "../pictures/file-preview.tsx";
import { previewKindOf } from "./preview-kinds.ts";
import { previewTextQuery, previewUrlQuery, textPreviewLimit } from "./preview-queries.ts";
import { useDownloadFile } from "./use-download-file.ts";

interface PreviewProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
}

/** The content of a file, as far as the page can show it. */
export function FilePreviewBody({ file, source }: PreviewProps) {
  const kind = previewKindOf(file);
  switch (kind) {
    case "picture":
    case "video":
    case "audio":
      // What couldn't be shown may be mended in another version.
      return <MediaPreview key={file.content?.id} file={file} source={source} kind={kind} />;
    case "markdown":
    case "text":
      return <TextPreview file={file} source={source} isMarkdown={kind === "markdown"} />;
    case "none":
      return (
        <Centered>
          <FilePreview file={file} repositoryId={source.repository.repoId ?? ""} className="w-40" />
          <div>
            <p className="text-row-title wrap-anywhere">{file.name}</p>
            <p className="text-meta">
              {fileKindLabel(file)} · {formatSizeDecimal(file.content?.sizeBytes)}
            </p>
          </div>
          <DownloadButton file={file} source={source} />
        </Centered>
      );
    default:
      return kind satisfies never;
  }
}

const lostTexts = {
  picture: "This image can't be shown here.",
  video: "This video can't play here.",
  audio: "This sound can't play here.",
} as const;

function MediaPreview({ file, source, kind }: PreviewProps & { readonly kind: keyof typeof lostTexts }) {
  const { data: url, isError } = useQuery(previewUrlQuery(source, file));
  const [hasFailed, setFailed] = useState(false);
  const repositoryId = source.repository.repoId ?? "";
  if (isError || hasFailed)
    return (
      <CannotShow file={file} source={source}>
        {lostTexts[kind]}
      </CannotShow>
    );
  const common = { src: url, onError: () => setFailed(true) };
  return (
    <div className="grid size-full grid-cols-[minmax(0,1fr)] grid-rows-[minmax(0,1fr)] place-items-center overflow-hidden p-4">
      {kind === "picture" ? (
        url ? (
          <img {...common} alt={file.name} className="max-h-full max-w-full rounded-lg object-contain" />
        ) : (
          <FilePreview file={file} repositoryId={repositoryId} className="h-full max-w-full" />
        )
      ) : kind === "video" ? (
        // oxlint-disable-next-line jsx-a11y/media-has-caption -- people's own videos come without
        <video {...common} controls aria-label={file.name} className="max-h-full max-w-full rounded-lg" />
      ) : (
        // oxlint-disable-next-line jsx-a11y/media-has-caption -- see above
        <audio {...common} controls aria-label={file.name} className="w-full max-w-112" />
      )}
    </div>
  );
}

function TextPreview({ file, source, isMarkdown }: PreviewProps & { readonly isMarkdown: boolean }) {
  const isTooLarge = (file.content?.sizeBytes ?? 0n) > BigInt(textPreviewLimit);
  const { data: text, isError } = useQuery({ ...previewTextQuery(source, file), enabled: !isTooLarge });
  if (isTooLarge || isError)
    return (
      <CannotShow file={file} source={source}>
        {isTooLarge ? "This file is too large to preview." : "This file can't be shown here."}
      </CannotShow>
    );
  if (text === undefined)
    return <output className="grid h-full place-items-center text-meta">Opening {file.name}…</output>;
  return (
    <div className="h-full overflow-auto px-6 py-5">
      {isMarkdown ? (
        <div className="mx-auto max-w-2xl">
          <MarkdownText text={text} />
        </div>
      ) : (
        <pre className="font-mono text-xs wrap-anywhere whitespace-pre-wrap">{text}</pre>
      )}
    </div>
  );
}

function CannotShow({ file, source, children }: PreviewProps & { readonly children: ReactNode }) {
  return (
    <Centered>
      <p className="text-sm text-fg-secondary">{children}</p>
      <DownloadButton file={file} source={source} />
    </Centered>
  );
}

function Centered({ children }: { readonly children: ReactNode }) {
  return (
    <div className="grid h-full place-content-center justify-items-center gap-4 p-6 text-center">
      {children}
    </div>
  );
}

function DownloadButton({ file, source }: PreviewProps) {
  const { download, pending } = useDownloadFile(file, source);
  return (
    download && (
      <Button variant="soft" size="sm" pending={pending} onClick={download}>
        <DownloadIcon />
        Download
      </Button>
    )
  );
}
