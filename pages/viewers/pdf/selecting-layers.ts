/** The texts of the pages near the view, each with what fills its empty room. */
const layers = new Map<HTMLElement, HTMLElement>();
let listening: AbortController | undefined;

/**
 * Keeps a selection from jumping to the end of a page when the pointer runs over its empty room: while something of the
 * page is selected, that room is filled with an element that can't be. Returns the function that stops it.
 */
export function followSelection(layer: HTMLElement): () => void {
  const room = document.createElement("div");
  room.className = "pdf-text-room";
  layer.append(room);
  layers.set(layer, room);
  listening ??= listen();
  return () => {
    layers.delete(layer);
    room.remove();
    if (layers.size > 0) return;
    listening?.abort();
    listening = undefined;
  };
}

function listen(): AbortController {
  const end = new AbortController();
  const { signal } = end;
  const reset = () => {
    for (const layer of layers.keys()) delete layer.dataset["selecting"];
  };
  document.addEventListener("pointerup", reset, { signal });
  window.addEventListener("blur", reset, { signal });
  document.addEventListener(
    "selectionchange",
    () => {
      const selection = document.getSelection();
      const range = selection && selection.rangeCount > 0 ? selection.getRangeAt(0) : undefined;
      for (const layer of layers.keys())
        if (range?.intersectsNode(layer)) layer.dataset["selecting"] = "";
        else delete layer.dataset["selecting"];
    },
    { signal },
  );
  return end;
}
