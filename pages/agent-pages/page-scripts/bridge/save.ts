import { call } from "../guarded/app-port.ts";

// Pages save with every letter and every move of a slider, while the app admits only so many calls a second.

const betweenSavesMs = 60;

let newest: unknown;
let nextAt = 0;
/** Told once the newest value is on its way. */
const waiting: ((saved: Promise<unknown>) => void)[] = [];

/** Saves a value. Right after another one it waits for a moment, in which a newer one takes its place. */
export function save(value: unknown): Promise<unknown> {
  newest = value;
  const wait = nextAt - performance.now();
  if (waiting.length === 0 && wait <= 0) return send();
  return new Promise((resolve) => {
    if (waiting.length === 0) setTimeout(saveNow, wait);
    waiting.push(resolve);
  });
}

/** Saves what still waits, before anything that has to come after it. */
export function saveNow(): void {
  if (waiting.length === 0) return;
  const saved = send();
  for (const resolve of waiting.splice(0)) resolve(saved);
}

async function send(): Promise<unknown> {
  nextAt = performance.now() + betweenSavesMs;
  return call("zumo.save", { value: newest });
}
