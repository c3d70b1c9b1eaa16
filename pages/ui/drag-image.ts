/** Marks the element whose picture a drag shows, when it isn't simply the first image. */
const pictureSelector = "[data-drag-picture]";

/** Shows the picture inside a dragged element under the pointer, rather than the whole element. */
export function dragImageFromPicture(event: DragEvent): void {
  const dragged = event.currentTarget;
  if (!(dragged instanceof HTMLElement) || !event.dataTransfer) return;
  const marked = dragged.querySelector<HTMLElement>(pictureSelector);
  const picture = marked ?? dragged.querySelector("img");
  if (!picture || (picture instanceof HTMLImageElement && !(picture.complete && picture.naturalWidth > 0)))
    return;

  const box = picture.getBoundingClientRect();
  const holder = copyOf(picture, box, cornerOf(picture, dragged));
  // The copy of a marked picture goes inside the dragged element, since its styles depend on the elements around it.
  (marked ? dragged : document.body).append(holder);
  const [x, y] = [event.clientX - box.left, event.clientY - box.top];
  const isInside = x >= 0 && y >= 0 && x <= box.width && y <= box.height;
  event.dataTransfer.setDragImage(holder, isInside ? x : box.width / 2, isInside ? y : box.height / 2);
  requestAnimationFrame(() => holder.remove());
}

/** A picture that isn't loaded when a drag begins shows as a globe, so this one waits from the start. */
const nothing = globalThis.document?.createElement("img");
if (nothing) nothing.src = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

/** Leaves it to the page to draw what follows the pointer. */
export function hideDragImage(data: DataTransfer): void {
  if (nothing) data.setDragImage(nothing, 0, 0);
}

function copyOf(picture: HTMLElement, { width, height }: DOMRect, corner: string): HTMLElement {
  const { backgroundColor, objectFit, color } = getComputedStyle(picture);
  const copy = picture.cloneNode(true) as HTMLElement;
  Object.assign(copy.style, { width: "100%", height: "100%", margin: "0", objectFit, color });
  const holder = document.createElement("div");
  holder.ariaHidden = "true";
  Object.assign(holder.style, {
    position: "fixed",
    top: "-10000px",
    left: "0",
    display: "grid",
    placeItems: "center",
    width: `${width}px`,
    height: `${height}px`,
    overflow: "hidden",
    borderRadius: corner,
    backgroundColor,
  });
  holder.append(copy);
  return holder;
}

/** The first rounded corner from the picture outwards. */
function cornerOf(picture: HTMLElement, dragged: HTMLElement): string {
  for (let element: HTMLElement | null = picture; element; element = element.parentElement) {
    const { borderTopLeftRadius } = getComputedStyle(element);
    if (parseFloat(borderTopLeftRadius) > 0) return borderTopLeftRadius;
    if (element === dragged) break;
  }
  return "0";
}
