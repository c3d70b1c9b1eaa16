type Place = Pick<PointerEvent, "clientX" | "clientY" | "timeStamp">;

const stillPx = 8;
const pairPx = 24;
const pairMs = 300;

/** Tells two taps at one place from drags and from gestures of several fingers. */
export class TapReader {
  #down = 0;
  #isMulti = false;
  #pressed: Place | undefined;
  #previous: Place | undefined;

  press(at: Place): void {
    this.#isMulti = this.#down > 0;
    this.#down += 1;
    this.#pressed = at;
  }

  /** Whether this ends a double tap. */
  release(at: Place): boolean {
    this.#down = Math.max(0, this.#down - 1);
    if (this.#isMulti || !this.#pressed || apart(this.#pressed, at) > stillPx) return false;
    const previous = this.#previous;
    const isPair =
      previous !== undefined && at.timeStamp - previous.timeStamp <= pairMs && apart(previous, at) <= pairPx;
    this.#previous = isPair ? undefined : at;
    return isPair;
  }

  cancel(): void {
    this.#down = Math.max(0, this.#down - 1);
  }
}

function apart(one: Place, other: Place): number {
  return Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
}
