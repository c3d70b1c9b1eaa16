/** What would be lost with this document. While anything is held, the platform asks before the document goes. */
const held = new Set<object>();
let isLeaving = false;

/** Held by whoever has work that is nowhere else yet. Gives what lets go of it. */
export function holdUnsavedWork(): () => void {
  const work = {};
  held.add(work);
  window.addEventListener("beforeunload", guard);
  return () => {
    held.delete(work);
    if (held.size === 0) window.removeEventListener("beforeunload", guard);
  };
}

export function hasUnsavedWork(): boolean {
  return held.size > 0;
}

/** Loads another document without the platform's question, for whoever has asked the person already. */
export function leaveDocument(load: () => void): void {
  isLeaving = true;
  load();
}

function guard(event: BeforeUnloadEvent): void {
  if (!isLeaving) event.preventDefault();
}
