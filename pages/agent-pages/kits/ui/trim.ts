import { announce } from "./changes.ts";
import { find } from "./elements.ts";
import { factSpans } from "./facts.ts";
import { clockTime, duration } from "./formats.ts";

/** The shortest selection, as a share of the track. */
const shortest = 0.05;

export function listenForTrims(): void {
  document.addEventListener("pointerdown", (event) => {
    const handle = event.target instanceof Element && event.target.closest<HTMLElement>(".zk-trim-handle");
    const trim = handle && handle.closest<HTMLElement>(".zk-trim");
    const track = trim && find(".zk-trim-track", trim);
    if (handle && trim && track) drag(event.pointerId, handle, { trim, track });
  });
}

/** Says which part of the recording is selected. */
export function writeRange(trim: HTMLElement): void {
  const line = find(".zk-meta", trim);
  const whole = Number(trim.dataset["duration"] ?? 0);
  if (!line || !whole) return;
  const start = Number(trim.dataset["start"] ?? 0);
  const { a, b } = rangeOf(trim);
  const range = `${clockTime(start + a * whole)} to ${clockTime(start + b * whole)}`;
  const markup = factSpans([
    { t: range, p: 0 },
    { t: duration((b - a) * whole), p: 0 },
  ]);
  if (line.innerHTML !== markup) line.innerHTML = markup;
}

function drag(
  pointerId: number,
  handle: HTMLElement,
  { trim, track }: { readonly trim: HTMLElement; readonly track: HTMLElement },
): void {
  const end = handle.dataset["end"] === "b" ? "b" : "a";
  const move = ({ clientX }: PointerEvent) => {
    const { left, width } = track.getBoundingClientRect();
    const at = Math.min(1, Math.max(0, (clientX - left) / width));
    const { a, b } = rangeOf(trim);
    const held = end === "a" ? Math.min(at, b - shortest) : Math.max(at, a + shortest);
    trim.style.setProperty(`--${end}`, held.toFixed(4));
    writeRange(trim);
  };
  const released = new AbortController();
  const release = () => {
    released.abort();
    const value = rangeOf(trim);
    announce(trim, { value });
  };
  handle.setPointerCapture(pointerId);
  const { signal } = released;
  handle.addEventListener("pointermove", move, { signal });
  handle.addEventListener("pointerup", release, { signal });
  handle.addEventListener("pointercancel", release, { signal });
}

function rangeOf(trim: HTMLElement): { readonly a: number; readonly b: number } {
  const read = (name: string, otherwise: number) => {
    const text = trim.style.getPropertyValue(name);
    return text ? Number(text) : otherwise;
  };
  return { a: read("--a", 0), b: read("--b", 1) };
}
