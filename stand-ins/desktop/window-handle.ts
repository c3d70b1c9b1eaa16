const presses = [
  "pointerdown",
  "mousedown",
  "pointerup",
  "mouseup",
  "click",
  "dblclick",
  "auxclick",
  "contextmenu",
] as const;

/**
 * Where a page lets people take and move its window, macOS keeps the mouse for itself: what lies there hears of no press,
 * however far above the area it is drawn.
 */
export function takeWindowHandle(): void {
  let isTaken = false;
  for (const type of presses)
    window.addEventListener(
      type,
      (event) => {
        // A key presses nowhere.
        if (!event.isTrusted || (type === "click" && event.detail === 0)) return;
        if (type === "pointerdown") isTaken = isHandle(event.clientX, event.clientY);
        if (!isTaken) return;
        event.preventDefault();
        event.stopImmediatePropagation();
      },
      true,
    );
}

/** Elements add to the area and take from it in the order in which they stand in the document. */
function isHandle(x: number, y: number): boolean {
  let isInside = false;
  for (const element of document.querySelectorAll("body *")) {
    const region = getComputedStyle(element).getPropertyValue("app-region");
    if (region !== "drag" && region !== "no-drag") continue;
    const { left, top, right, bottom } = element.getBoundingClientRect();
    if (x >= left && x < right && y >= top && y < bottom) isInside = region === "drag";
  }
  return isInside;
}
