import { pageEvents } from "./storage-keys.ts";

interface AttachedFiles {
  readonly repositoryId: string;
  /** From the repository's root, with a leading slash. */
  readonly paths: readonly string[];
}

/** Hands files to the chat on screen. Gives false when no chat takes them. */
export function attachToChat(repositoryId: string, paths: readonly string[]): boolean {
  const detail: AttachedFiles = { repositoryId, paths };
  return !window.dispatchEvent(new CustomEvent(pageEvents.attachToChat, { cancelable: true, detail }));
}

/** The listener says whether it took the files. */
export function onAttachToChat(take: (files: AttachedFiles) => boolean): () => void {
  const listener = (event: Event): void => {
    if (take((event as CustomEvent<AttachedFiles>).detail)) event.preventDefault();
  };
  window.addEventListener(pageEvents.attachToChat, listener);
  return () => window.removeEventListener(pageEvents.attachToChat, listener);
}
