/** Whose leaving loses work. What is on the disk outlasts the document, but not its person: the next one clears it. */
export type Leaver = "document" | "person";

/** While anything would be lost with this document, the platform asks before the document goes. */
const held = new Map<object, Leaver>();
let isLeaving = false;

/** Held by whoever has work that the service doesn't have yet. Gives what lets go of it. */
export function holdUnsavedWork(leaver: Leaver = "document"): () => void {
  const work = {};
  held.set(work, leaver);
  window.addEventListener("beforeunload", guard);
  return () => {
    held.delete(work);
    if (held.size === 0) window.removeEventListener("beforeunload", guard);
  };
}

/** Whoever signs out may lose all of it. */
export function hasUnsavedWork(leaver: Leaver = "document"): boolean {
  return leaver === "person" ? held.size > 0 : [...held.values()].includes("document");
}

/** Loads another document without the platform's question, for whoever has asked the person already. */
export function leaveDocument(load: () => void): void {
  isLeaving = true;
  load();
}

function guard(event: BeforeUnloadEvent): void {
  if (!isLeaving && hasUnsavedWork()) event.preventDefault();
}
