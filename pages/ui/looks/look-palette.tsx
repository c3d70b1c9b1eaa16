/*
 * Shows the colours as a grid of buttons, with one round marker over the colour in question and
 * its name below. The window's width, and in narrow windows the measured height of the box, go
 * through `paletteLayout`, which decides on columns, rows and whether the grid becomes a sideways
 * strip. Pointer, focus and choice are kept as indices into `looks`, with -1 for none. Moving the
 * pointer or the focus only previews a colour; a click reports it by `onPick`, and the caller
 * passes the choice back as `color`.
 */
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { Look } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { cn } from "../class-names.ts";
import { useMediaQuery } from "../hooks.ts";
import { useScrollRoom } from "../use-scroll-room.ts";
import { lowestRowPx, paletteLayout } from "./palette-layout.ts";

interface LookPaletteProps {
  /** Absent while they load. */
  readonly looks: readonly Look[] | undefined;
  /** The chosen colour, or nothing. */
  readonly color: string;
  readonly onPick: (color: string) => void;
  /** Keeps the box as high as its rows, whatever room there is. */
  readonly held?: boolean;
}

const wideLayoutQuery = "(min-width: 40rem)";
const none: readonly Look[] = [];

/** The colours a bot can be painted in. */
export function LookPalette({ looks = none, color, onPick, held = false }: LookPaletteProps) {
  const box = useRef<HTMLDivElement>(null);
  const isWide = useMediaQuery(wideLayoutQuery, true);
  // Wide and held palettes are not measured. A held one in a narrow window is therefore laid out
  // as a strip with rows of 36 px: 40 colours take 3 rows, and the box is 108 px high.
  const height = useHeight(box, !isWide && !held);
  const { columns, rows, rowHeight, isStrip } = paletteLayout(looks.length, isWide, height);
  const chosen = looks.findIndex((look) => look.color === color);
  const [pointedAt, setPointedAt] = useState(-1);
  const [focused, setFocused] = useState(-1);
  const [lastFocused, setLastFocused] = useState(-1);
  // The pointer goes before the focus, and the focus before the choice. When the first two end,
  // the marker returns to the chosen colour.
  const shown = [pointedAt, focused, chosen].find((index) => index >= 0) ?? -1;
  // Only this button is reached by Tab; arrow keys lead to the others. The upper bound matters
  // when `looks` gets shorter after a later colour had the focus. Without colours it is undefined.
  const reachable = [lastFocused, chosen, 0].find((index) => index >= 0 && index < looks.length);

  const move = (event: KeyboardEvent, index: number) => {
    const steps = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[event.key];
    // Other keys stay with the browser. For arrows its own scrolling is held back, even where no
    // button lies that way.
    if (!steps) return;
    event.preventDefault();
    // Buttons stand in the order of `looks`, so the index fits both. With 16 columns, right from
    // 15 leads to 16 in the next row, while up from 3 gives -13, finds nothing and leaves the
    // focus where it is.
    box.current?.querySelectorAll("button")[index + steps]?.focus();
  };
  return (
    <div
      className={cn("flex min-h-0 w-full flex-col items-center", !held && !isWide && "flex-1")}
      // Room for every row at its lowest, and for the line below with the colour's name.
      style={!held && !isWide ? { minHeight: `calc(${rows * lowestRowPx}px + 1.25rem)` } : undefined}
    >
      <div
        ref={box}
        className={cn("flex min-h-0 w-full justify-center", !held && !isWide && "flex-1")}
        style={held && !isWide ? { height: rows * rowHeight } : undefined}
      >
        <Strip isOn={isStrip && looks.length > 0} chosen={chosen}>
          <div
            role="group"
            aria-label="Paint your bot"
            className={cn("relative grid", isStrip ? "w-160" : "w-96 max-w-full")}
            style={{
              gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
              ...(!isWide && { gridAutoRows: rowHeight }),
            }}
            onPointerLeave={() => setPointedAt(-1)}
          >
            {looks.map((look, index) => (
              <button
                key={look.color}
                type="button"
                aria-label={look.name}
                aria-pressed={index === chosen}
                tabIndex={index === reachable ? 0 : -1}
                style={{ backgroundColor: look.color }}
                className={cn(
                  "relative aria-pressed:z-1 aria-pressed:rounded-sm aria-pressed:ring-2 aria-pressed:ring-fg",
                  isWide && "aspect-square",
                  cornerOf(index, columns, looks.length),
                )}
                onClick={() => onPick(look.color)}
                onKeyDown={(event) => move(event, index)}
                onPointerEnter={() => setPointedAt(index)}
                onFocus={() => {
                  // Blur clears `focused` but not `lastFocused`, so Tab comes back to the same
                  // colour.
                  setFocused(index);
                  setLastFocused(index);
                }}
                onBlur={() => setFocused(-1)}
              />
            ))}
            {shown >= 0 && (
              <span
                aria-hidden
                className="pointer-events-none absolute z-2 size-7 -translate-x-1/2 -translate-y-full rounded-full shadow-ui-overlay ring-2 ring-raised transition-[left,top]"
                style={{
                  backgroundColor: looks[shown]?.color,
                  left: `${(((shown % columns) + 0.5) / columns) * 100}%`,
                  top: `${(Math.floor(shown / columns) / rows) * 100}%`,
                }}
              />
            )}
          </div>
        </Strip>
      </div>
      <p role="status" className="h-5 pt-2 text-meta first-letter:uppercase">
        {looks[shown]?.name}
      </p>
    </div>
  );
}

/** The grid's outer corners are round, also where its last row is not full. */
function cornerOf(index: number, columns: number, count: number): string {
  // For 40 colours in 16 columns the corners are 0, 15, 32 and 39. With fewer colours than
  // columns, the last one gets both end corners.
  return cn(
    index === 0 && "rounded-ss-lg",
    index === Math.min(columns, count) - 1 && "rounded-se-lg",
    index === (Math.ceil(count / columns) - 1) * columns && "rounded-es-lg",
    index === count - 1 && "rounded-ee-lg",
  );
}

/**
 * Follows the inner height of an element while `isMeasured` is true. It is undefined until the
 * observer first reports, so callers need a layout for that case.
 */
function useHeight(element: RefObject<HTMLElement | null>, isMeasured: boolean): number | undefined {
  const [height, setHeight] = useState<number>();
  useLayoutEffect(() => {
    if (!isMeasured || !element.current) return undefined;
    const sizes = new ResizeObserver(([entry]) => setHeight(entry?.contentRect.height));
    sizes.observe(element.current);
    return () => sizes.disconnect();
  }, [element, isMeasured]);
  // The state outlives a switch to wide or held, and this keeps the old height from being used
  // there.
  return isMeasured ? height : undefined;
}

interface StripProps {
  readonly isOn: boolean;
  readonly chosen: number;
  readonly children: ReactNode;
}

/** Scrolls sideways where the colours don't fit, and shows at which ends there are more. */
function Strip({ isOn, chosen, children }: StripProps) {
  // State rather than a ref: the scroller comes and goes with `isOn`, and `useScrollRoom` and the
  // effect below must run again with the new element.
  const [strip, setStrip] = useState<HTMLElement | null>(null);
  const [hasBefore, hasAfter] = useScrollRoom(strip);
  // Reads the present choice without making the effect depend on it, so the strip centres when it
  // appears but doesn't jump at each pick. Without a choice it goes to the first colour. The strip
  // is only on once there are colours, so there is a button to find.
  const showChosen = useEffectEvent(() => {
    const swatch = strip?.querySelectorAll("button")[Math.max(chosen, 0)];
    swatch?.scrollIntoView({ inline: "center", block: "nearest" });
  });
  useEffect(() => {
    if (strip) showChosen();
  }, [strip]);
  if (!isOn) return children;
  return (
    <div
      ref={setStrip}
      className={cn(
        // The room above is for the marker of the first row.
        "-mt-8 h-[calc(100%+32px)] w-full overflow-x-auto overflow-y-hidden pt-8 [scrollbar-width:none]",
        hasBefore && "mask-l-from-90%",
        hasAfter && "mask-r-from-90%",
      )}
    >
      {children}
    </div>
  );
}
