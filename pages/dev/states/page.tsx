/*
 * Shows the catalogued states as a wall of small iframes, each running the app with a state's id
 * in its address. The search parameter picks the layout: the task states at a fixed scale, or all
 * states in a grid whose scale follows the header's width and the chosen columns. DevStatesPage
 * works out one frame size and one scale for the whole wall; StateFrame applies them, and sets an
 * address only when useLoadingTurn gives it the turn.
 */
import { getRouteApi, Link } from "@tanstack/react-router";
import { type CSSProperties, useRef, useState } from "react";
import { useElementWidth } from "~/pages/files/finder/use-element-width.ts";
import { Button } from "~/pages/ui/button.tsx";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { listUiStates, type UiState } from "../simulator/ui-states.ts";
import { frameScale, gap } from "./frame-scale.ts";
import { useLoadingTurn } from "./loading-turn.ts";
import { sectionsOf } from "./sections.ts";

const route = getRouteApi("/dev/states");

type Width = "desktop" | "phone";

interface FrameSize {
  readonly width: number;
  readonly height: number;
}

const frameSizes: Readonly<Record<Width | "chat", FrameSize>> = {
  desktop: { width: 1280, height: 820 },
  phone: { width: 390, height: 844 },
  chat: { width: 1024, height: 900 },
};
/**
 * Strings, because the segmented control takes them as values; DevStatesPage turns the chosen one
 * into a number.
 */
const columnChoices: Readonly<Record<Width, readonly string[]>> = {
  desktop: ["1", "2", "3"],
  phone: ["3", "4", "5", "6"],
};
const widths = [
  { value: "desktop", label: "Desktop" },
  { value: "phone", label: "Phone" },
] as const;
const scaleWithoutColumns = 0.7;

/** Every state of the app at once, each a small copy of the app that plays it. */
export function DevStatesPage() {
  const isTasks = route.useSearch().only === "tasks";
  const [width, setWidth] = useState<Width>("desktop");
  // One choice for each width, so that going to the phone and back finds the desktop's columns
  // again. Both first values have to be among columnChoices.
  const [chosen, setChosen] = useState<Readonly<Record<Width, string>>>({ desktop: "2", phone: "4" });
  const header = useRef<HTMLElement>(null);
  const headerWidth = useElementWidth(header);
  // Part of each frame's key: a change between desktop and phone mounts new frames that load
  // again, while a change of columns only rescales the ones that are there.
  const view = isTasks ? "chat" : width;
  const frame = frameSizes[view];
  // Undefined for the tasks, which makes their frames wrap instead of filling a grid and selects
  // the fixed scale: a chat frame of 1024 by 900 then takes 716.8 by 630 pixels.
  const columns = isTasks ? undefined : Number(chosen[width]);
  const scale = columns ? frameScale(headerWidth, columns, frame.width) : scaleWithoutColumns;
  return (
    <main className="flex h-dvh flex-col gap-8 overflow-y-auto bg-canvas px-6 pt-[max(24px,calc(env(titlebar-area-height,0px)+12px))] pb-6 text-fg">
      <header ref={header} className="flex shrink-0 flex-wrap items-center gap-3">
        <Button variant="soft" size="sm" render={<Link to="/" search={{}} />}>
          Back to Chat
        </Button>
        <h1 className="me-auto text-page-title">{isTasks ? "Task states" : "All states"}</h1>
        {!isTasks && (
          <>
            <SegmentedControl aria-label="Width" value={width} onValueChange={setWidth} items={widths} />
            <SegmentedControl
              aria-label="Columns"
              value={chosen[width]}
              onValueChange={(value) => setChosen({ ...chosen, [width]: value })}
              items={columnChoices[width].map((value) => ({ value, label: value }))}
            />
          </>
        )}
      </header>
      {sectionsOf(listUiStates(), isTasks).map(({ heading, states }) => (
        <section key={heading} className="grid shrink-0 gap-4">
          <h2 className="text-group-label">{heading}</h2>
          <div
            className={columns ? "grid" : "flex flex-wrap"}
            style={{ gap, ...(columns && { gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }) }}
          >
            {states.map((state) => (
              <StateFrame key={`${view} ${state.id}`} state={state} frame={frame} scale={scale} />
            ))}
          </div>
        </section>
      ))}
    </main>
  );
}

interface StateFrameProps {
  readonly state: UiState;
  readonly frame: FrameSize;
  readonly scale: number;
}

/**
 * The query is appended to `open` as it is, so that path can't carry a query of its own.
 */
function StateFrame({ state: { id, title, open = "/" }, frame, scale }: StateFrameProps) {
  const place = useRef<HTMLDivElement>(null);
  // An iframe may report a load while it has no address, so onLoad counts only from the frame's
  // turn on. Then `loaded` lets the next frame begin; isTurn stays true, which keeps the page in
  // place.
  const { isTurn, loaded } = useLoadingTurn(place);
  // CSS scaling leaves the iframe's layout size alone, so the box takes the scaled size and cuts
  // off the rest. With two desktop columns under a header of 1200 pixels, the scale is 0.459375
  // and the box 588 by 376.6875.
  const box: CSSProperties = { width: frame.width * scale, height: frame.height * scale };
  return (
    <figure className="grid gap-2">
      <figcaption className="truncate text-sm text-fg-secondary" style={{ maxWidth: box.width }}>
        {title}
      </figcaption>
      <div
        ref={place}
        className="relative overflow-hidden rounded-xl after:pointer-events-none after:absolute after:inset-0 after:rounded-xl after:shadow-ui-edge"
        style={box}
      >
        <iframe
          title={title}
          src={isTurn ? `${open}?simulate=${id}` : undefined}
          onLoad={() => isTurn && loaded()}
          // oxlint-disable-next-line react/iframe-missing-sandbox -- the app's own pages, which need its storage
          sandbox="allow-scripts allow-same-origin allow-forms"
          className="origin-top-left border-0"
          style={{ ...frame, scale }}
        />
      </div>
    </figure>
  );
}
