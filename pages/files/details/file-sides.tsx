import { patternOf } from "~/pages/base/file-types.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { InfoIcon, SimilarIcon } from "~/pages/ui/icons.tsx";
import { SidePanel } from "~/pages/viewers/media/side-panel.tsx";
import { FileDetailsPanel } from "./file-details-panel.tsx";
import { SimilarFiles } from "./similar-files.tsx";

/** What stands beside a file. */
export type FileSide = "info" | "similar";

const labels = { info: "Details", similar: "Similar" } as const;

interface FileSideButtonsProps {
  readonly path: string;
  readonly side: FileSide | undefined;
  readonly onSide: (side: FileSide | undefined) => void;
}

/** Open what stands beside a file, and close it again. */
export function FileSideButtons({ path, side, onSide }: FileSideButtonsProps) {
  const shown = sideOf(path, side);
  const toggle = (next: FileSide) => ({
    "aria-pressed": shown === next,
    onClick: () => onSide(shown === next ? undefined : next),
  });
  return (
    <>
      <IconButton label={shown === "info" ? "Hide info" : "Show info"} {...toggle("info")}>
        <InfoIcon />
      </IconButton>
      {canHaveSimilar(path) && (
        <IconButton label={shown === "similar" ? "Hide similar" : "Show similar"} {...toggle("similar")}>
          <SimilarIcon />
        </IconButton>
      )}
    </>
  );
}

interface FileSidePanelProps extends FileSideButtonsProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  /** Takes the path of a similar file of the same place. */
  readonly onOpen: (path: string) => void;
}

export function FileSidePanel(props: FileSidePanelProps) {
  const { path, side, onSide } = props;
  return (
    <SidePanel
      side={sideOf(path, side)}
      label={(shown) => labels[shown]}
      onClose={() => onSide(undefined)}
      content={(shown) => contentOf(shown, props)}
    />
  );
}

function contentOf(side: FileSide, { workspaceId, repositoryId, path, onOpen }: FileSidePanelProps) {
  const file = { workspaceId, repositoryId, path };
  return side === "info" ? (
    <FileDetailsPanel {...file} restorable />
  ) : (
    <SimilarFiles {...file} onOpen={onOpen} />
  );
}

/** The choice stays while the person looks at files that nothing can be similar to. */
export function sideOf(path: string, side: FileSide | undefined): FileSide | undefined {
  return side === "similar" && !canHaveSimilar(path) ? undefined : side;
}

const comparedPattern = patternOf("compared");

function canHaveSimilar(path: string): boolean {
  return comparedPattern.test(path);
}
