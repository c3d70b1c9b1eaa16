import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { type ResultKind, shownKind } from "~/pages/threads/work/result-kind.ts";
import { AllResultsTile } from "./all-results-tile.tsx";
import { nextTile } from "./next-tile.ts";
import type { ResultPlace } from "./result-place.ts";
import type { TaskResult } from "./task-results.ts";
import { useGridAudioPlayer } from "./use-grid-audio-player.ts";

interface AllResultsGridProps {
  readonly place: ResultPlace;
  readonly results: readonly TaskResult[];
  readonly current: TaskResult;
  /** Around the grid and its bar. */
  readonly panel: RefObject<HTMLElement | null>;
  readonly onOpen: (result: TaskResult) => void;
  readonly onClose: () => void;
}

const groups: readonly (readonly [ResultKind, string])[] = [
  ["video", "Videos"],
  ["image", "Images"],
  ["model", "3D models"],
  ["audio", "Sounds"],
];

/** Everything that a task made, side by side. */
export function AllResultsGrid({ place, results, current, panel, onOpen, onClose }: AllResultsGridProps) {
  const grid = useRef<HTMLDivElement>(null);
  // Marks the result that was shown before, until the person moves on to another.
  const [isMarked, setMarked] = useState(true);
  const { heard, toggle } = useGridAudioPlayer();
  useEffect(() => {
    const tile = grid.current?.querySelector<HTMLElement>("[aria-current] button");
    tile?.scrollIntoView({ block: "center" });
    tile?.focus({ preventScroll: true });
  }, []);
  useShortcuts("panel", panel, { "panel.back": onClose }, { layer: true });

  const move = (event: KeyboardEvent): void => {
    const { key, target, altKey, ctrlKey, metaKey, shiftKey } = event;
    if (altKey || ctrlKey || metaKey || shiftKey || !(target instanceof HTMLElement)) return;
    const tile = target.closest("[data-tile]");
    if (!tile) return;
    const play = key === " " && tile.querySelector<HTMLElement>("[data-play]");
    const tiles = [...grid.current!.querySelectorAll<HTMLElement>("[data-tile]")];
    const next = nextTile(
      tiles.map((one) => one.getBoundingClientRect()),
      tiles.indexOf(tile as HTMLElement),
      key,
    );
    if (!play && next === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    if (play) play.click();
    if (next === undefined) return;
    setMarked(false);
    const button = tiles[next]!.querySelector("button");
    button?.focus({ preventScroll: true });
    button?.scrollIntoView({ block: "nearest" });
  };
  const shown = groups
    .map(([kind, title]) => ({ title, own: results.filter((result) => shownKind(result) === kind) }))
    .filter(({ own }) => own.length > 0);
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it moves the focus among its buttons
    <div
      ref={grid}
      role="group"
      aria-label="All results"
      onKeyDown={move}
      onPointerDown={() => setMarked(false)}
      className="@container size-full overflow-y-auto p-4"
    >
      {shown.map(({ title, own }) => (
        <section key={title} aria-label={title} className="mb-6 last:mb-0">
          {shown.length > 1 && <h2 className="mb-2 text-group-label">{title}</h2>}
          <ul className="grid grid-cols-2 gap-3 @lg:grid-cols-3 @4xl:grid-cols-4">
            {own.map((result) => (
              <AllResultsTile
                key={result.key}
                place={place}
                result={result}
                isCurrent={isMarked && result === current}
                heard={heard?.key === result.key ? heard : undefined}
                onToggle={toggle}
                onOpen={onOpen}
              />
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
}
