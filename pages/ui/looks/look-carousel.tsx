import { type CSSProperties, type KeyboardEvent, useEffect, useRef, useState } from "react";
import { botLooks } from "~/pages/base/look-media.ts";
import { cn } from "../class-names.ts";
import { useMediaQuery } from "../hooks.ts";
import { type LookChoice, lookPosition, neighbourLook } from "./look-choices.ts";

interface LookCarouselProps {
  readonly choices: readonly LookChoice[];
  /** The index of the chosen look. */
  readonly selected: number;
  readonly playing: boolean;
  /** The ids of looks whose clip must not show yet. */
  readonly holding?: ReadonlySet<string>;
  /** While the person may choose: the neighbours show, and can be pressed, swiped to and reached by arrow keys. */
  readonly onChoose?: ((index: number) => void) | undefined;
}

/** The looks in a row, with the chosen one in the middle. */
export function LookCarousel({ choices, selected, playing, holding, onChoose }: LookCarouselProps) {
  const isPicking = onChoose !== undefined;
  const isStill = useMediaQuery("(prefers-reduced-motion: reduce)");
  return (
    <div className="relative size-full">
      {choices.map((choice, index) => (
        <LookClip
          key={choice.id}
          choice={choice}
          steps={lookPosition(selected) - lookPosition(index)}
          // Neighbours start apart, so that they don't move in step.
          startSeconds={((index * goldenRatio) % 1) * clipSeconds}
          isPlaying={playing && !isStill && (isPicking || index === selected)}
          isPicking={isPicking}
          isHeld={holding?.has(choice.id) ?? false}
        />
      ))}
      {onChoose && <LookButtons choices={choices} selected={selected} onChoose={onChoose} />}
    </div>
  );
}

const clipSeconds = 5;
/** Spreads any number of starts evenly. */
const goldenRatio = 0.618;

/** Clips are square, and leave room between neighbours. */
const tileClass =
  "absolute inset-y-0 start-1/2 aspect-square h-full -translate-x-1/2 rounded-3xl object-cover transition-opacity duration-slow";

/** In narrow windows the neighbours shrink and lean on the chosen look; in wide ones each has a place of its own. */
const narrowShifts = ["-38vw", "-33vw", "0vw", "33vw", "38vw"];
const narrowScales = [0.34, 0.5, 1, 0.5, 0.34];

function placeOf(steps: number) {
  const slot = Math.min(2, Math.max(-2, steps)) + 2;
  return {
    className: cn(
      "absolute inset-0 translate-x-(--near) scale-(--scale) transition duration-slow",
      "lg:translate-x-(--far) lg:scale-100",
      Math.abs(steps) === 1 && "z-1",
      Math.abs(steps) > 1 && "max-lg:pointer-events-none max-lg:opacity-0",
    ),
    style: {
      "--near": narrowShifts[slot],
      "--scale": narrowScales[slot],
      "--far": `${steps * 100}%`,
    } as CSSProperties,
  };
}

interface LookClipProps {
  readonly choice: LookChoice;
  /** How far it stands from the chosen one. */
  readonly steps: number;
  readonly startSeconds: number;
  readonly isPlaying: boolean;
  readonly isPicking: boolean;
  readonly isHeld: boolean;
}

function LookClip({ choice, steps, startSeconds, isPlaying, isPicking, isHeld }: LookClipProps) {
  const { id, clip, image } = choice;
  const video = useRef<HTMLVideoElement>(null);
  const [isLoaded, setLoaded] = useState(false);
  const isSelected = steps === 0;
  useEffect(() => {
    const element = video.current;
    if (!element) return;
    if (!isPlaying) {
      element.pause();
      return;
    }
    if (element.played.length === 0 && !isSelected) element.currentTime = startSeconds;
    element.play().catch(() => {});
  }, [isPlaying, isSelected, startSeconds]);
  const isShown = isLoaded && !isHeld && clip !== undefined;
  const { className, style } = placeOf(steps);
  return (
    <div aria-hidden className={className} style={style}>
      <div
        className={cn(
          tileClass,
          isShown || !(isSelected || isPicking) ? "opacity-0" : isSelected ? "opacity-30" : "opacity-20",
        )}
      >
        <img
          src={botLooks[0]!.image}
          alt=""
          className={cn("size-full rounded-3xl grayscale", !isShown && isSelected && "animate-thinking")}
        />
      </div>
      <video
        ref={video}
        // Its address may change with the media token, and the clip then starts again.
        autoPlay={isPlaying}
        src={clip}
        poster={image}
        preload="auto"
        muted
        loop
        playsInline
        onLoadedData={() => setLoaded(true)}
        className={cn(
          tileClass,
          id.startsWith("#") && "brightness-105",
          !isShown || !(isSelected || isPicking) ? "opacity-0" : !isSelected && "opacity-40",
        )}
      />
    </div>
  );
}

interface LookButtonsProps {
  readonly choices: readonly LookChoice[];
  readonly selected: number;
  readonly onChoose: (index: number) => void;
}

const shortestSwipePx = 30;

function LookButtons({ choices, selected, onChoose }: LookButtonsProps) {
  const buttons = useRef<HTMLDivElement>(null);
  const swipe = useRef({ from: 0, isDone: false });
  const focus = (index: number) =>
    buttons.current?.querySelectorAll<HTMLElement>("[role=radio]")[index]?.focus();
  const choose = (index: number | undefined) => {
    if (index === undefined) return;
    onChoose(index);
    focus(index);
  };
  const step = (steps: number) => choose(neighbourLook(selected, steps, choices.length));
  useEffect(() => {
    buttons.current?.querySelector<HTMLElement>("[aria-checked=true]")?.focus();
  }, [buttons]);
  const press = (event: KeyboardEvent) => {
    if (event.key !== "ArrowLeft" && event.key !== "ArrowRight") return;
    event.preventDefault();
    step(event.key === "ArrowLeft" ? 1 : -1);
  };
  return (
    <div
      ref={buttons}
      role="radiogroup"
      aria-label="Bot look"
      tabIndex={-1}
      className="absolute inset-0 touch-pan-y outline-none"
      onKeyDown={press}
      onPointerDown={({ clientX }) => (swipe.current = { from: clientX, isDone: false })}
      onPointerUp={({ clientX }) => {
        const way = clientX - swipe.current.from;
        if (Math.abs(way) < shortestSwipePx) return;
        swipe.current.isDone = true;
        step(way > 0 ? 1 : -1);
      }}
    >
      {choices.map(({ id, name }, index) => (
        <button
          key={id}
          type="button"
          role="radio"
          aria-label={name}
          aria-checked={index === selected}
          tabIndex={index === selected ? 0 : -1}
          onClick={() => {
            // The browser ends a swipe with a click. The swipe has chosen already.
            if (!swipe.current.isDone) choose(index);
            swipe.current.isDone = false;
          }}
          {...placeOf(lookPosition(selected) - lookPosition(index))}
        />
      ))}
    </div>
  );
}
