import type { FrameState } from "../../protocol/messages.ts";

/** The builder of the page's document writes the state in its place. */
declare const INITIAL: FrameState;

type Watcher = (state: FrameState) => void;

const watchers: Watcher[] = [];
let state: FrameState = { ...INITIAL };

export function pageState(): FrameState {
  return state;
}

/** Calls the function now and whenever the state changes. */
export function watchState(watcher: Watcher): void {
  watchers.push(watcher);
  watcher(state);
}

export function changeState(change: Partial<FrameState>): void {
  state = { ...state, ...change };
  for (const watcher of watchers) watcher(state);
}
