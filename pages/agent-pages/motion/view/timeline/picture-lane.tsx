/*
 * Draws each scene as a button that seeks to its start, filled with stills cut from one storyboard
 * image. Blocks are placed in percent of the duration, while pixel widths from `scale` decide how
 * much of the title fits and how many stills are needed. PictureLane measures the titles through
 * widthOf, which keeps its results for the life of the page, and Stills asks stillAt which cell of
 * the sheet belongs to each tile.
 */
import { formatMediaTime } from "~/pages/ui/format.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { LoadedStoryboard } from "../../data/storyboard-query.ts";
import { sheetSize, stillAt } from "../../data/storyboard.ts";
import type { Scene } from "../piece-signals.ts";

interface PictureLaneProps {
  readonly scenes: readonly Scene[];
  readonly duration: number;
  readonly scale: number;
  readonly storyboard: LoadedStoryboard | undefined;
  readonly onSeek: (seconds: number) => void;
}

const tileHeight = 46;
/**
 * Bounds the elements made for one scene, however long it is or far it is zoomed in.
 */
const mostTiles = 2000;
const labelPadding = 22;

/** The scenes of a piece, each with stills of it. */
export function PictureLane({ scenes, duration, scale, storyboard, onSeek }: PictureLaneProps) {
  return (
    <div className="relative h-13">
      {scenes.map((scene, index) => {
        const { title, start, end } = scene;
        const width = (end - start) * scale;
        const label = `${index + 1} ${title}`;
        const room = width - labelPadding;
        // A title that does not fit whole gets a tooltip with the full text.
        const isCut = widthOf(label) > room;
        // Shows a cut title only if four of its letters and the ellipsis fit; otherwise the number
        // stands alone.
        const hasTitle = widthOf(`${index + 1} ${title.slice(0, 4)}…`) <= room;
        const clip = (
          <button
            type="button"
            aria-label={`Scene ${index + 1}, ${title}, from ${formatMediaTime(start)}`}
            onClick={() => onSeek(start)}
            style={{ left: `${(start / duration) * 100}%`, width: `${((end - start) / duration) * 100}%` }}
            className="absolute inset-y-0.5 overflow-hidden rounded-sm border-e-2 border-panel bg-fill text-start"
          >
            {storyboard && <Stills scene={scene} width={width} scale={scale} storyboard={storyboard} />}
            <span className="absolute start-1 top-1 max-w-[calc(100%-8px)] truncate rounded-sm bg-media-scrim px-1.5 text-xs font-medium text-on-media">
              {hasTitle ? label : index + 1}
            </span>
          </button>
        );
        // `contents` gives the wrapper no box, so the button is laid out as if it stood directly
        // in the lane.
        return isCut ? (
          <Tooltip key={start} label={label}>
            {clip}
          </Tooltip>
        ) : (
          <span key={start} className="contents">
            {clip}
          </span>
        );
      })}
    </div>
  );
}

interface StillsProps {
  readonly scene: Scene;
  readonly width: number;
  readonly scale: number;
  readonly storyboard: LoadedStoryboard;
}

function Stills({ scene: { start, end }, width, scale, storyboard }: StillsProps) {
  const { cell, url } = storyboard;
  const shrink = tileHeight / cell.h;
  // A cell of 320 by 180 shrinks by 46 / 180 to a tile 82 pixels wide. At least one pixel keeps
  // the division for `count` finite.
  const tile = Math.max(1, Math.round(cell.w * shrink));
  const sheet = sheetSize(storyboard);
  // Rounds up so the last tile covers the remainder, which the button clips: 200 / 82 makes three
  // tiles.
  const count = Math.min(mostTiles, Math.max(0, Math.ceil(width / tile)));
  return (
    <span aria-hidden className="flex">
      {Array.from({ length: count }, (_, index) => {
        // Takes the moment in the middle of the tile: with tiles of 82 pixels at 41 pixels a
        // second, the second tile shows start + 3 seconds. The limit keeps the last tile from
        // showing the next scene.
        const { x, y } = stillAt(storyboard, Math.min(start + ((index + 0.5) * tile) / scale, end - 0.01));
        return (
          <span
            // oxlint-disable-next-line react/no-array-index-key -- a still is its place
            key={index}
            className="shrink-0 bg-no-repeat"
            style={{
              width: tile,
              height: tileHeight,
              backgroundImage: `url("${url}")`,
              backgroundSize: `${sheet.w * shrink}px ${sheet.h * shrink}px`,
              backgroundPosition: `${-x * shrink}px ${-y * shrink}px`,
            }}
          />
        );
      })}
    </span>
  );
}

const widths = new Map<string, number>();
let measure: CanvasRenderingContext2D | null | undefined;

/** How wide a label is in the type of the lanes. */
function widthOf(text: string): number {
  const known = widths.get(text);
  if (known !== undefined) return known;
  measure ??= document.createElement("canvas").getContext("2d");
  // Not remembered, so the next call tries again for a context.
  if (!measure) return 0;
  // Has to match the size and weight of the label's classes, or the fit is judged wrongly.
  measure.font = `500 12px ${getComputedStyle(document.body).fontFamily}`;
  const { width } = measure.measureText(text);
  widths.set(text, width);
  return width;
}
