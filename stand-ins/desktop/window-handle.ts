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
  const lookIn = ({ children }: Element): void => {
    for (const element of children) {
      const style = getComputedStyle(element);
      const region = style.getPropertyValue("app-region");
      const isRegion = region === "drag" || region === "no-drag";
      // What such an element holds can't reach out of it. A long chat has tens of thousands of elements in them.
      const isClosed = style.contentVisibility === "auto";
      if (isRegion || isClosed) {
        const { left, top, right, bottom } = element.getBoundingClientRect();
        const isHere = x >= left && x < right && y >= top && y < bottom;
        if (isRegion && isHere) isInside = region === "drag";
        if (isClosed && !isHere) continue;
      }
      lookIn(element);
    }
  };
  lookIn(document.body);
  return isInside;
}
