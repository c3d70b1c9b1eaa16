import { type ReactNode, useEffect, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { BackIcon, ChevronDownIcon, ChevronUpIcon } from "~/pages/ui/icons.tsx";
import { FileLook } from "../preview/file-look.tsx";

interface KitAssetPreviewProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
  readonly kitName: string;
  readonly onStep: (by: 1 | -1) => void;
  readonly onBack: () => void;
  /** Puts what is shown of a file where it has the file's menu. */
  readonly renderAsset: (path: string, content: ReactNode) => ReactNode;
}

/** One file of a kit, with the way to those beside it. */
export function KitAssetPreview(props: KitAssetPreviewProps) {
  const { file, source, kitName, onStep, onBack, renderAsset } = props;
  const root = useRef<HTMLDivElement>(null);
  useShortcuts("panel", root, { "panel.back": onBack });
  // The card that opened it is gone, and the keys go on from here.
  useEffect(() => root.current?.focus(), []);
  return (
    <div
      ref={root}
      role="group"
      aria-label={file.name}
      tabIndex={-1}
      className="flex h-full min-h-0 flex-col outline-none"
    >
      <FileLook
        file={file}
        source={source}
        onStep={onStep}
        lead={
          <IconButton label={`Back to ${kitName}`} shortcut="panel.back" onClick={onBack}>
            <BackIcon />
          </IconButton>
        }
        actions={
          <>
            <IconButton label="Previous file" onClick={() => onStep(-1)}>
              <ChevronUpIcon />
            </IconButton>
            <IconButton label="Next file" onClick={() => onStep(1)}>
              <ChevronDownIcon />
            </IconButton>
          </>
        }
        renderContent={(body) => renderAsset(file.path, body)}
      />
    </div>
  );
}
