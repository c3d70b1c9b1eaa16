import { motionPieceLimits } from "../../protocol/limits.ts";

/** One scene of a piece, in seconds from the piece's start. */
interface Chapter {
  readonly seg: string;
  readonly title: string;
  readonly start: number;
  readonly end: number;
}

/** A chapter, and the part of the page that shows it. */
export interface Scene extends Chapter {
  readonly element: HTMLElement;
}

export interface Piece {
  readonly width: number;
  readonly height: number;
  readonly scenes: readonly Scene[];
  readonly sound: unknown;
}

const usualSeconds = 5;

/**
 * Reads what a piece says of itself: `data-width` and `data-height` on the body, a `data-seg`, `data-title` and
 * `data-duration` on each scene, and its sound as JSON in a script marked `data-sound`. A page without scenes is one.
 */
export function readPiece(page: Document): Piece {
  const { body } = page;
  const marked = [...body.querySelectorAll<HTMLElement>("[data-seg]")].slice(0, motionPieceLimits.scenes);
  let end = 0;
  const scenes = (marked.length > 0 ? marked : [body]).map((element, index) => {
    const { seg, title, duration } = element.dataset;
    const start = end;
    end += numberOf(duration, usualSeconds);
    return {
      element,
      seg: (seg || "piece").slice(0, motionPieceLimits.id),
      title: (title ?? (seg || page.title || `Scene ${index + 1}`)).slice(0, motionPieceLimits.name),
      start,
      end,
    };
  });
  return {
    width: numberOf(body.dataset["width"], 1920),
    height: numberOf(body.dataset["height"], 1080),
    scenes,
    sound: soundOf(page),
  };
}

function numberOf(text: string | undefined, otherwise: number): number {
  const value = Number(text);
  return value > 0 && Number.isFinite(value) ? value : otherwise;
}

function soundOf(page: Document): unknown {
  const text = page.querySelector("script[data-sound]")?.textContent;
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch (error) {
    console.error("The piece's sound isn't JSON, so it stays silent", error);
    return undefined;
  }
}
