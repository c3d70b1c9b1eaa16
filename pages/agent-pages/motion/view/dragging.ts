import "./dragging.css";

/** Frames take the pointer from whoever drags over them, unless they are kept from it until the drag ends. */
export function markDragging(isDragging: boolean): void {
  document.documentElement.classList.toggle("motion-dragging", isDragging);
}
