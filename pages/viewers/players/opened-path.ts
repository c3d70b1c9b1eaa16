import { createListeners } from "~/pages/base/listeners.ts";
import { withoutSlash } from "~/pages/base/workspace-path.ts";

const freshMs = 10_000;

let opened = { path: "", at: -Infinity };
const listeners = createListeners<[path: string]>();

/** A person has just opened a file from the chat: a sound in it may start by itself. */
export function signalOpenedPath(path: string): void {
  opened = { path: withoutSlash(path), at: Date.now() };
  listeners.tell(opened.path);
}

export function isFreshlyOpened({ path }: { readonly path: string }): boolean {
  return withoutSlash(path) === opened.path && Date.now() - opened.at < freshMs;
}

/** Calls back each time this file is opened from the chat. */
export function watchOpenedPath(path: string, callback: () => void): () => void {
  return listeners.add((next) => {
    if (next === withoutSlash(path)) callback();
  });
}
